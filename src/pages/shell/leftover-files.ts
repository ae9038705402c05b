import { Dialog } from 'quasar';
import { takeUnfinishedFiles } from '../../device';

/** Names the files that a crash has left in the user's folder: the browser doesn't allow a later page to delete them. */
export async function showLeftoverFiles(
  name: string,
  { folder, reason = '', mayBeEmpty = true }: { folder: string; reason?: string; mayBeEmpty?: boolean },
): Promise<void> {
  const sentences = [
    reason,
    `You can delete the file "${name}.crswap" from ${folder}.`,
    mayBeEmpty ? `You can also delete "${name}" if it is empty.` : '',
  ];
  const message = sentences.filter(Boolean).join(' ');
  const dialog = Dialog.create({ noRouteDismiss: true, title: 'Files that are safe to delete', message });
  await new Promise<void>((resolve) => dialog.onDismiss(resolve));
}

/** Names the incomplete files of a download or a conversion during which the browser crashed. */
export async function showUnfinishedFiles(): Promise<void> {
  for (const name of await takeUnfinishedFiles()) {
    const reason = `The application closed before "${name}" was complete.`;
    await showLeftoverFiles(name, { folder: 'the folder that you chose for it', reason });
  }
}
