import { Dialog } from 'quasar';
import { takeUnfinishedFiles } from '../../device';

/** Names what a crash has left in the user's folder: a later page may not remove those files. */
export async function nameLeftovers(
  name: string,
  { folder, reason = '', mayBeEmpty = true }: { folder: string; reason?: string; mayBeEmpty?: boolean },
): Promise<void> {
  const sentences = [
    reason,
    `You can delete the file "${name}.crswap" from ${folder}.`,
    mayBeEmpty ? `You can also delete "${name}" if it is empty.` : '',
  ];
  const message = sentences.filter(Boolean).join(' ');
  const dialog = Dialog.create({ title: 'Files that are safe to delete', message });
  await new Promise<void>((resolve) => dialog.onDismiss(resolve));
}

/** After a browser that died during a download or a conversion. */
export async function nameUnfinishedFiles(): Promise<void> {
  for (const name of await takeUnfinishedFiles()) {
    const reason = `The application closed before "${name}" was complete.`;
    await nameLeftovers(name, { folder: 'the folder that you chose for it', reason });
  }
}
