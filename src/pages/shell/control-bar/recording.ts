/*
 * Starts or stops the instrument's recorder with a single toggle, choosing by the store's
 * isRecording. A start picks a file, opens it and hands it to the recorder, in that order. If a
 * step fails after the choice, the file is discarded before the failure is reported.
 */
import { onBeforeUnmount } from 'vue';
import {
  dataFiles,
  discardFile,
  explainFileError,
  formatDate,
  genericInsight,
  LogMap,
  openFile,
  pickFileToSave,
  reportFailure,
  type OpenedFile,
} from '../../../core';
import { useInstrumentStore } from '../../../device';

/** Records the raw bytes of the connection to a file that the user chooses. The recording stops with the component. */
export function useRecording() {
  const instrumentStore = useInstrumentStore();
  let isStarting = false;

  async function startRecording(): Promise<void> {
    // isRecording is still false while the file picker is open, so a second press arrives here
    // again and would open another picker.
    if (isStarting) return;
    isStarting = true;
    let handle: FileSystemFileHandle | undefined;
    let file: OpenedFile | undefined;
    try {
      // The name contains the time, since some systems overwrite an earlier recording without asking.
      const time = formatDate(new Date(), 'compact', false);
      const suggestedName = `Untitled_${instrumentStore.id.serialNumberString6}_${time}.talvane`;
      handle = await pickFileToSave(suggestedName, dataFiles());
      // Without a chosen file there is nothing to report or discard, and finally still clears
      // isStarting.
      if (!handle) return;
      file = await openFile(handle);
      genericInsight('Using feature', { name: 'StartRecorder', function: 'startRecorder' });
      // A missing instrument throws here, so the catch below discards the new file.
      instrumentStore.instrument!.startRecorder({ handle, ...file });
    } catch (error) {
      // file is still undefined if openFile was the step that failed.
      if (handle) await discardFile(handle, file);
      await reportFailure(error, {
        code: LogMap.RECORDING_DATA_FAILED,
        message: 'Could not start recorder',
        advice:
          explainFileError(error) ??
          'Choose another location for the file, and check that the instrument is still connected.',
      });
    } finally {
      isStarting = false;
    }
  }

  const stopRecording = () => instrumentStore.instrument?.stopRecorder();

  onBeforeUnmount(() => {
    if (instrumentStore.isRecording) void stopRecording();
  });

  return { toggleRecording: () => (instrumentStore.isRecording ? stopRecording() : startRecording()) };
}
