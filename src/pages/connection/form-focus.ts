import { nextTick, watch } from 'vue';

/**
 * While there is a connection, the form is removed, and the keyboard focus is lost. When the form comes back, the focus
 * returns to the field from which the user connected or, after a click on the button, to the address.
 */
export function useFormFocus(isFormShown: () => boolean): void {
  let usedField: string | null | undefined;
  watch(isFormShown, async (isShown) => {
    if (!isShown) {
      usedField = document.activeElement?.getAttribute('aria-label');
      return;
    }
    await nextTick();
    if (document.activeElement !== document.body) return; // the user is working elsewhere
    const fields = [...document.querySelectorAll<HTMLElement>('.connection-form input[aria-label]')];
    const used = fields.find((field) => field.getAttribute('aria-label') === usedField);
    // The address is the first text field. A serial port is chosen from a list, which is then the first field.
    const address = fields.find((field) => field.matches('.q-input *')) ?? fields[0];
    (used ?? address)?.focus();
  });
}
