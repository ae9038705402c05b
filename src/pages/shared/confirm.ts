import { Dialog } from 'quasar';
import { onInstrumentChange } from './instrument-question';

interface Question {
  title: string;
  message: string;
  confirmLabel: string;
  /** The button that Enter presses. */
  focus?: 'ok' | 'cancel';
  /** The question is about the instrument that is connected now, and is withdrawn with it. */
  isAboutInstrument?: boolean;
}

/** Asks before something that can't be taken back. Only the two buttons close the dialog, and nobody else says yes. */
export function confirm(question: Question): Promise<boolean> {
  const { title, message, confirmLabel, focus = 'cancel', isAboutInstrument } = question;
  return new Promise((resolve) => {
    const dialog = Dialog.create({
      title,
      message,
      persistent: true,
      focus,
      ok: { label: confirmLabel, color: 'negative' },
      cancel: { label: 'Cancel', color: 'primary', outline: true },
    });
    const endFollowing = isAboutInstrument ? onInstrumentChange(() => dialog.hide()) : undefined;
    dialog
      .onOk(() => resolve(true))
      .onDismiss(() => {
        endFollowing?.();
        resolve(false);
      });
  });
}
