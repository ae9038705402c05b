// The window looks like a program of its own, so the browser's help page would be out of place in it.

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
  openFieldHelpWithF1();
}
