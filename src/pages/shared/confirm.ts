import { Dialog } from 'quasar';

interface Question {
  title: string;
  message: string;
  confirmLabel: string;
  /** The button that Enter presses. */
  focus?: 'ok' | 'cancel';
}

/** Asks before something that can't be taken back. Only the two buttons close the dialog. */
export function confirm({ title, message, confirmLabel, focus = 'cancel' }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    Dialog.create({
      title,
      message,
      persistent: true,
      focus,
      ok: { label: confirmLabel, color: 'negative' },
      cancel: { label: 'Cancel', color: 'primary', outline: true },
    })
      .onOk(() => resolve(true))
      .onCancel(() => resolve(false));
  });
}
