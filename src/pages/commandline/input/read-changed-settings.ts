import { useCommandLineStore } from '../../../app';
import { LogMap, reportFailure } from '../../../core';
import { useInstrumentStore } from '../../../device';

/** Typed commands and scripts may have changed settings: once the user is done with them, they are read again. */
export async function readChangedSettings(): Promise<void> {
  const commandLine = useCommandLineStore();
  const instrumentStore = useInstrumentStore();
  const { instrument } = instrumentStore;
  if (!commandLine.instrumentNeedsUpdating || !instrument) return;
  // Neither a file nor a measuring instrument tells its settings. The next time will do.
  if (instrument.device.connectionType === 'FILE' || instrument.isStreaming) return;
  try {
    await instrumentStore.refreshInstrument();
    commandLine.instrumentNeedsUpdating = false;
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'The settings that your commands changed could not be read again',
      advice: 'Connect to the instrument again to see them.',
    });
  }
}
