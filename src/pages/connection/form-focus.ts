import { nextTick, watch } from 'vue';

/**
 * The form is gone while a link opens or stands, and the keyboard's focus with it. When the form comes back, the focus
 * is in the field from which the user has connected; after a click on the button, in the one that tells where to.
 */
export function useFormFocus(isFormShown: () => boolean): void {
  let usedField: string | null | undefined;
  watch(isFormShown, async (isShown) => {
    if (!isShown) {
      usedField = document.activeElement?.getAttribute('aria-label');
      return;
    }
    await nextTick();
    if (document.activeElement !== document.body) return; // the user is at work elsewhere
    const fields = [...document.querySelectorAll<HTMLElement>('.connection-form input[aria-label]')];
    const used = fields.find((field) => field.getAttribute('aria-label') === usedField);
    // The address is the first to be typed; a port is chosen.
    const address = fields.find((field) => field.matches('.q-input *')) ?? fields[0];
    (used ?? address)?.focus();
  });
}
