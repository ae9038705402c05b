import { onBeforeUnmount } from 'vue';
import {
  dataFiles,
  discardFile,
  explainFileError,
  genericInsight,
  LogMap,
  pickFileToSave,
  reportFailure,
} from '../../../core';
import { useInstrumentStore } from '../../../device';

/** Records the link's raw bytes to a file of the user's choice. No recording outlives the component. */
export function useRecording() {
  const instrumentStore = useInstrumentStore();
  let isStarting = false;

  async function startRecording(): Promise<void> {
    if (isStarting) return;
    isStarting = true;
    let handle: FileSystemFileHandle | undefined;
    let file: FileSystemWritableFileStream | undefined;
    try {
      const suggestedName = `Untitled_${instrumentStore.id.serialNumberString6}.talvane`;
      handle = await pickFileToSave(suggestedName, dataFiles());
      if (!handle) return;
      file = await handle.createWritable();
      genericInsight('Using feature', { name: 'StartRecorder', function: 'startRecorder' });
      const { write, close } = file;
      instrumentStore.instrument!.startRecorder({
        handle,
        write: write.bind(file),
        close: close.bind(file),
      });
    } catch (error) {
      if (handle) await discardFile(handle, file);
      await reportFailure(error, {
        code: LogMap.RECORDING_DATA_FAILED,
        message: 'Could not start recorder',
        advice:
          explainFileError(error) ??
          'Choose another place for the file, and check that the instrument is still connected.',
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
