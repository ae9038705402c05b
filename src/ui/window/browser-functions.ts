// The window looks like a program of its own, so the browser's page menu and help page would be out of place in it.

const textFields =
  'textarea, [contenteditable], input:not([type="checkbox"], [type="file"], [type="radio"], [type="range"])';

function isOnSelectedText({ clientX, clientY }: MouseEvent): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return [...selection.getRangeAt(0).getClientRects()].some(
    ({ left, right, top, bottom }) =>
      clientX >= left && clientX <= right && clientY >= top && clientY <= bottom,
  );
}

/** Opens the browser's menu only in text fields and on selected text, where it offers to copy and paste. */
function limitPageMenu(): void {
  // On macOS, a right-click first selects the word under the pointer. Such a selection doesn't count.
  let isSelectionOlder = false;
  addEventListener('pointerdown', (event) => (isSelectionOlder = isOnSelectedText(event)), { capture: true });
  addEventListener('keydown', () => (isSelectionOlder = true), { capture: true });
  addEventListener('contextmenu', (event) => {
    const isInTextField = (event.target as Element).closest(textFields) !== null;
    if (!isInTextField && !(isSelectionOlder && isOnSelectedText(event))) event.preventDefault();
  });
}

/** F1 opens the explanation of the field with the focus (`isFieldHelp` of KIconMessage), not the browser's help page. */
function openFieldHelpWithF1(): void {
  addEventListener('keydown', (event) => {
    if (event.key !== 'F1') return;
    event.preventDefault();
    if (event.repeat) return;
    const field = (event.target as Element).closest('[data-field]:has(.field-help)');
    field?.querySelector<HTMLElement>('.field-help button')!.click();
  });
}

export function replaceBrowserFunctions(): void {
  limitPageMenu();
  openFieldHelpWithF1();
}
