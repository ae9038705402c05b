import { isOutsideAddress } from '../addresses';

/** Keeps the page in its window: other websites open in the system's browser, and no second window opens. */
export function keepPageInPlace(openOutside: (address: string) => void): void {
  const leave = (address: string) => {
    if (isOutsideAddress(address) && new URL(address).origin !== location.origin) openOutside(address);
  };

  navigation.addEventListener('navigate', (event) => {
    const { destination, downloadRequest, hashChange, navigationType } = event;
    const staysHere = destination.sameDocument || hashChange || navigationType === 'reload';
    if (staysHere || downloadRequest !== null || !event.cancelable) return;
    event.preventDefault();
    leave(destination.url);
  });

  // Links that open a new window, because of their target or the way they are clicked.
  const catchNewWindow = (event: MouseEvent) => {
    const link = event.composedPath().find((element) => element instanceof HTMLAnchorElement);
    const asksForWindow =
      event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey || link?.target === '_blank';
    if (!link?.href || event.defaultPrevented || !asksForWindow) return;
    event.preventDefault();
    leave(link.href);
  };
  addEventListener('click', catchNewWindow);
  addEventListener('auxclick', catchNewWindow);

  window.open = (address) => {
    if (address) leave(new URL(address, location.href).href);
    return null;
  };

  // A file that is dropped outside a file field would replace the page.
  for (const type of ['dragover', 'drop'] as const) {
    addEventListener(type, (event) => {
      const isOverField = event.target instanceof HTMLInputElement && event.target.type === 'file';
      if (event.dataTransfer?.types.includes('Files') && !isOverField) event.preventDefault();
    });
  }
}
