/** A page that is covered and then replaced shows both texts in the same style. */
function describe(title: string, paragraphs: readonly string[]): string {
  return `<div style="font: 16px/1.5 system-ui; max-width: 36em; margin: 15vh auto; padding: 0 1em">
    <h1 style="font: bold 1.4em/1.5 system-ui; margin: 1em 0">${title}</h1>
    ${paragraphs.map((text) => `<p style="margin: 1em 0">${text}</p>`).join('')}</div>`;
}

/** Replaces the page with a text, because the page can do nothing without the host. */
export function replacePage(title: string, ...paragraphs: string[]): void {
  document.open();
  document.write(`<title>KorvelTalvane</title><meta name="color-scheme" content="light dark">
    <body>${describe(title, paragraphs)}`);
  document.close();
  window.stop(); // not earlier: if the page is still being read, the document could no longer be replaced
}

/** Covers the page and its dialogs, so that nothing on it can be clicked or reached with the keyboard. */
export function coverPage(title: string, ...paragraphs: string[]): void {
  const cover = document.createElement('dialog');
  cover.style.cssText =
    'position: fixed; inset: 0; width: 100%; height: 100%; max-width: none; max-height: none; margin: 0; ' +
    'padding: 0; border: 0; color-scheme: light dark; color: CanvasText; background: Canvas';
  cover.innerHTML = describe(title, paragraphs);
  cover.setAttribute('closedby', 'none'); // the Escape key doesn't close the cover
  cover.addEventListener('close', () => cover.showModal()); // older browsers close it anyway
  document.documentElement.append(cover);
  cover.showModal();
}
