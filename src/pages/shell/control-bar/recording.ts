import { onBeforeUnmount } from 'vue';
import { genericError, genericInsight, LogMap } from '../../../core';
import { useInstrumentStore } from '../../../device';
import { createFileToSave, isCancelled } from '../../shared/save-file';

/** Records the link's raw bytes to a file of the user's choice. No recording outlives the component. */
export function useRecording() {
  const instrumentStore = useInstrumentStore();
  let isStarting = false;

  async function startRecording(): Promise<void> {
    if (isStarting) return; // the picker is still open, maybe behind the window
    isStarting = true;
    let file: FileSystemWritableFileStream | undefined;
    try {
      file = await createFileToSave({
        suggestedName: `Untitled_${instrumentStore.id.serialNumberString6}.talvane`,
        description: 'Data Files',
        accept: { 'application/text-plain': ['.talvane'] },
      });
      genericInsight('Using feature', { name: 'StartRecorder', function: 'startRecorder' });
      instrumentStore.commandedInstrument!.startRecorder(file);
    } catch (error) {
      file?.abort().catch(() => {});
      if (isCancelled(error)) return;
      await genericError(error, {
        code: LogMap.RECORDING_DATA_FAILED,
        notifyUser: true,
        notifyOptions: {
          message: 'Could not start recorder',
          caption: 'Choose another place for the file, and check that the instrument is still connected.',
        },
      });
    } finally {
      isStarting = false;
    }
  }

  const stopRecording = () => instrumentStore.commandedInstrument?.stopRecorder();

  onBeforeUnmount(() => {
    if (instrumentStore.isRecording) void stopRecording();
  });

  return { toggleRecording: () => (instrumentStore.isRecording ? stopRecording() : startRecording()) };
}
