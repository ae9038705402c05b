import { Dialog, Loading } from 'quasar';
import { formatBytes, formatDateTime, genericError, LogMap } from '../../core';
import { findInterruptedRecordings, type InterruptedRecording } from '../../device';
import { createFileToSave, isCancelled } from '../shared/save-file';

type Choice = 'save' | 'later' | 'delete';

function ask({ startedAt, size }: InterruptedRecording): Promise<Choice> {
  return new Promise((resolve) => {
    Dialog.create({
      title: 'Unsaved recording',
      message:
        `A recording ended before its file was complete. What it had recorded since ` +
        `${formatDateTime(startedAt)} is still there: ${formatBytes(size, 1)}.`,
      options: {
        type: 'radio',
        model: 'save',
        items: [
          { label: 'Save it to a file', value: 'save' },
          { label: 'Keep it and ask again at the next start', value: 'later' },
          { label: 'Delete it', value: 'delete', color: 'negative' },
        ],
      },
      ok: { label: 'OK', color: 'primary' },
    })
      .onOk(resolve)
      .onDismiss(() => resolve('later'));
  });
}

async function save(recording: InterruptedRecording): Promise<void> {
  const file = await createFileToSave({
    suggestedName: `Recovered_${recording.startedAt.toISOString().slice(0, 19).replaceAll(':', '-')}.talvane`,
    description: 'Data Files',
    accept: { 'application/text-plain': ['.talvane'] },
  });
  Loading.show({ message: 'Saving the recording...' });
  await recording.save(file).finally(() => Loading.hide());
}

/** Offers what is left of recordings that the end of the application cut short. */
export async function offerInterruptedRecordings(): Promise<void> {
  for (const recording of await findInterruptedRecordings()) {
    try {
      const choice = await ask(recording);
      if (choice === 'save') await save(recording);
      if (choice === 'delete') await recording.discard();
    } catch (error) {
      if (isCancelled(error)) continue; // it is offered again at the next start
      await genericError(error, { code: LogMap.RECORDING_DATA_FAILED });
      // Not every page has a place for notices.
      const message = `The recording could not be saved, and is offered again at the next start. ${error}`;
      Dialog.create({ title: 'Unsaved recording', message });
    }
  }
}
