import { Dialog, Loading } from 'quasar';
import {
  dataFiles,
  discardFile,
  explainFileError,
  formatBytes,
  formatDateTime,
  genericError,
  LogMap,
  pickFileToSave,
  writeFile,
} from '../../core';
import { findInterruptedRecordings, type InterruptedRecording } from '../../device';
import { showLeftoverFiles } from './leftover-files';

type Choice = 'save' | 'later' | 'delete';

function ask({ startedAt, ending, content }: InterruptedRecording): Promise<Choice> {
  return new Promise((resolve) => {
    Dialog.create({
      noRouteDismiss: true, // after a reload, the start page opens first, and then the previous page
      title: 'Unsaved recording',
      message:
        `A recording ${ending === '.txt' ? 'of GNSS data ' : ''}was not saved completely. The data recorded since ` +
        `${formatDateTime(startedAt)} can still be saved: ${formatBytes(content.size, 1)}.`,
      options: {
        type: 'radio',
        model: 'save',
        items: [
          { label: 'Save it to a file', value: 'save' },
          { label: 'Ask again the next time the application starts', value: 'later' },
          { label: 'Delete it', value: 'delete', color: 'negative' },
        ],
      },
      ok: { label: 'OK', color: 'primary' },
    })
      .onOk(resolve)
      .onDismiss(() => resolve('later'));
  });
}

/** The names of the files to which an interrupted recording was saved. */
const rescued = new Set<string>();

/** Returns false if the user closed the file picker. The recording is then offered again at the next start. */
async function save({ startedAt, ending, content, file, discard }: InterruptedRecording): Promise<boolean> {
  const recovered = `Recovered_${startedAt.toISOString().slice(0, 19).replaceAll(':', '-')}${ending}`;
  const handle = await pickFileToSave(file?.name ?? recovered, dataFiles(ending), { startIn: file });
  if (!handle) return false;
  Loading.show({ message: 'Saving the recording...' });
  await writeFile(handle, (file) => file.write(content)).finally(() => Loading.hide());
  rescued.add(handle.name);
  await discard();
  return true;
}

async function tidyUp({ file, startedAt }: InterruptedRecording): Promise<void> {
  if (!file) return;
  if (Number(startedAt) > performance.timeOrigin) return discardFile(file); // unless the recording was saved to this file
  const folder = 'the folder that you chose for the recording';
  await showLeftoverFiles(file.name, { folder, mayBeEmpty: !rescued.has(file.name) });
}

/** The start times of the recordings about which the user wants to be asked at the next start. */
const postponed = new Set<number>();
let offering: Promise<void> = Promise.resolve();

/** Offers to save recordings whose files were never completed. Called at the start, and after a recording that failed. */
export function offerInterruptedRecordings(): Promise<void> {
  offering = offering.then(offerAll).catch((error: unknown) => console.error(error));
  return offering;
}

async function offerAll(): Promise<void> {
  for (const recording of await findInterruptedRecordings()) {
    if (postponed.has(Number(recording.startedAt))) continue;
    try {
      const choice = await ask(recording);
      if (choice === 'later') postponed.add(Number(recording.startedAt));
      if (choice === 'delete') await recording.discard();
      if (choice === 'delete' || (choice === 'save' && (await save(recording)))) await tidyUp(recording);
    } catch (error) {
      await genericError(error, { code: LogMap.RECORDING_DATA_FAILED });
      // A dialog, because not every page shows notices.
      const cause = explainFileError(error) ?? String(error);
      const message = (await recording.exists())
        ? `The recording could not be saved. You will be asked again the next time the application starts. ${cause}`
        : 'The recording no longer exists: the browser has deleted it because the disk was almost full.';
      Dialog.create({ noRouteDismiss: true, title: 'Unsaved recording', message });
    }
  }
}
