import { onBeforeUnmount } from 'vue';

/**
 * Collects the keys that are pressed while the form is locked. No field has the focus then: the Tab key would lead out of the
 * form, and Enter would press a button there. Returns a function that returns the collected keys and forgets them.
 */
export function collectLostKeys(isLocked: () => boolean): () => string[] {
  const keys: string[] = [];

  function collect(event: KeyboardEvent): void {
    const { key, repeat, shiftKey, ctrlKey, altKey, metaKey } = event;
    if (!isLocked() || document.activeElement !== document.body || ctrlKey || altKey || metaKey) return;
    if (key === 'Tab') event.preventDefault();
    // Some keyboards need the Shift key for digits. An Enter too many has nothing to send.
    if (key === 'Shift' || (key === 'Enter' && (repeat || keys.length === 0))) return;
    keys.push(shiftKey && key === 'Tab' ? 'Shift+Tab' : key);
  }
  addEventListener('keydown', collect, { capture: true });
  onBeforeUnmount(() => removeEventListener('keydown', collect, { capture: true }));

  return () => keys.splice(0);
}

/** Returns the number of "Tab, 20" or "Tab, 20, Enter", an empty text for "Tab" alone, and undefined for all other keys. */
export function readEntry(keys: readonly string[]): { number: string; isSent: boolean } | undefined {
  const isSent = keys.length > 2 && keys.at(-1) === 'Enter';
  const [first, ...digits] = isSent ? keys.slice(0, -1) : keys;
  if (first !== 'Tab' || !digits.every((key) => /^[-\d.,]$/.test(key))) return undefined;
  return { number: digits.join(''), isSent };
}

/** Returns the field to which the Tab key leads from this one, if it is a number. */
export function findNextNumber(field: HTMLElement): HTMLInputElement | undefined {
  const controls = field
    .closest('.cards')!
    .querySelectorAll<HTMLElement>(':is(input, button):enabled, [tabindex]');
  const next = [...controls].find(
    (control) =>
      field.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING &&
      control.tabIndex >= 0 &&
      control.checkVisibility(),
  );
  return next?.role === 'spinbutton' ? (next as HTMLInputElement) : undefined;
}

/** Enters the number as if the user had typed it: the field and its form learn about it from the same events. */
export function enterNumber(field: HTMLInputElement, number: string): void {
  field.focus();
  field.select();
  if (!number) return;
  field.value = number;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}
