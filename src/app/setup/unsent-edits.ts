/*
 * Warns the user, without waiting for the notification, that setup edits were discarded or that a
 * running measurement does not use them; both messages share one helper.
 */
import { genericLog, LogMap } from '../../core';

function warn(message: string, caption?: string): void {
  void genericLog(message, {
    level: 'INFO',
    code: LogMap.GENERIC_LOG,
    notifyUser: true,
    notifyOptions: { type: 'warning', message, caption },
  });
}

export const reportDiscardedEdits = () => warn('The unset changes in the setup were discarded.');

export const reportUnusedEdits = () =>
  warn(
    'This measurement does not use your unset changes.',
    'To use them, press "Stop", then set them before you leave the setup.',
  );
