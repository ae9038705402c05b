import { watch } from 'vue';
import { LogMap, reportFailure } from '../../core';
import { useInstrumentStore } from '../../device';

/** Reads the settings again that typed commands and scripts may have changed. */
export async function readChangedSettings(): Promise<void> {
  try {
    await useInstrumentStore().readChangedSettings();
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'The settings changed by your commands could not be read back',
      advice: 'Connect to the instrument again to see its current settings.',
    });
  }
}

/** For a page that shows the instrument's settings: the command line can be open beside it, and change them. */
export function followTypedCommands(): void {
  watch(
    () => useInstrumentStore().instrument?.hasUnreadChanges,
    (hasChanges) => hasChanges && readChangedSettings(),
    { immediate: true },
  );
}
