/** The same text looks the same over the page and in its place. */
function describe(title: string, paragraphs: readonly string[]): string {
  return `<div style="font: 16px/1.5 system-ui; max-width: 36em; margin: 15vh auto; padding: 0 1em">
    <h1 style="font: bold 1.4em/1.5 system-ui; margin: 1em 0">${title}</h1>
    ${paragraphs.map((text) => `<p style="margin: 1em 0">${text}</p>`).join('')}</div>`;
}

/** Replaces the page by a text: without the host, there is nothing else to do here. */
export function replacePage(title: string, ...paragraphs: string[]): void {
  window.stop();
  document.open();
  document.write(`<title>KorvelTalvane</title><meta name="color-scheme" content="light dark">
    <body>${describe(title, paragraphs)}`);
  document.close();
}

/** Covers the page, its dialogs included, so that nothing on it can be clicked or reached by a key. */
export function coverPage(title: string, ...paragraphs: string[]): void {
  const cover = document.createElement('dialog');
  cover.style.cssText =
    'position: fixed; inset: 0; width: 100%; height: 100%; max-width: none; max-height: none; margin: 0; ' +
    'padding: 0; border: 0; color-scheme: light dark; color: CanvasText; background: Canvas';
  cover.innerHTML = describe(title, paragraphs);
  cover.addEventListener('close', () => cover.showModal()); // by the Escape key
  document.documentElement.append(cover);
  cover.showModal();
}
