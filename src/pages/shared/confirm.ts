import { Dialog } from 'quasar';
import { computed, watch } from 'vue';
import { onInstrumentChange } from './instrument-question';

export interface Question {
  title: string;
  message: string;
  confirmLabel: string;
  /** The button that Enter presses. */
  focus?: 'ok' | 'cancel';
  /** The question is about the connected instrument, and closes if that instrument disconnects. */
  isAboutInstrument?: boolean;
}

/**
 * Asks before something that can't be undone. Only the two buttons close the dialog, and only its own button means yes.
 * @param ask the question, or a function that returns the question as it is now: the open dialog follows its texts, and
 *   closes with the answer "no" when the function returns undefined
 */
export async function confirm(ask: Question | (() => Question | undefined)): Promise<boolean> {
  const question = computed(() => (typeof ask === 'function' ? ask() : ask));
  if (!question.value) return false;
  const { title, message, confirmLabel, focus = 'cancel', isAboutInstrument } = question.value;
  return new Promise((resolve) => {
    const dialog = Dialog.create({
      title,
      message,
      class: 'question',
      persistent: true,
      focus,
      ok: { label: confirmLabel, color: 'negative' },
      cancel: { label: 'Cancel', color: 'primary', outline: true },
    });
    const withdraw = () => {
      resolve(false); // the dialog is closing: a click on it no longer counts
      dialog.hide();
    };
    const endFollowing = [
      isAboutInstrument ? onInstrumentChange(withdraw) : () => {},
      watch(question, (current) => {
        if (current) dialog.update({ title: current.title, message: current.message });
        else withdraw();
      }),
    ];
    dialog
      .onOk(() => resolve(true))
      .onDismiss(() => {
        for (const end of endFollowing) end();
        resolve(false);
      });
  });
}
