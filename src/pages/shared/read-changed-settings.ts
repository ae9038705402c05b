import { LogMap, reportFailure } from '../../core';
import { useInstrumentStore } from '../../device';

/** Reads the settings again that typed commands and scripts may have changed. */
export async function readChangedSettings(): Promise<void> {
  try {
    await useInstrumentStore().readChangedSettings();
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'The settings that your commands changed could not be read again',
      advice: 'Connect to the instrument again to see them.',
    });
  }
}
