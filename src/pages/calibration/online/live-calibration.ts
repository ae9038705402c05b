/*
 * Starts and stops the calibration that runs on the instrument itself. Starting first stores the
 * chosen mode in the instrument's configuration and then begins the measurement. Both functions
 * log their success and report a failure instead of throwing it, so callers need no error handling
 * of their own.
 */
import { reportCommandFailure } from '../../../app';
import { genericLog, LogMap } from '../../../core';
import { createInstrumentCommands, useInstrumentStore } from '../../../device';

export const fieldCalibrationModes = [
  { value: 1, label: 'Hard iron estimation' },
  { value: 2, label: 'Hard and soft iron estimation' },
] as const;

/**
 * Derived from the list above, so it is 1 | 2 and follows when a mode is added there.
 */
export type FieldCalibrationMode = (typeof fieldCalibrationModes)[number]['value'];

/** Starts the instrument's own calibration, which continues when the user leaves the page. */
export async function startLiveCalibration(mode: FieldCalibrationMode): Promise<void> {
  const instrumentStore = useInstrumentStore();
  // A running measurement is left alone, without a message.
  if (instrumentStore.isStreaming) return;
  try {
    await instrumentStore.runInQueue(async () => {
      const commands = createInstrumentCommands();
      // The order matters: saving first would store the previous mode.
      await commands.setFieldCal({ mode });
      await commands.save({ config: true });
    });
    await instrumentStore.startFieldCalibration();
    const code = LogMap.START_CALIBRATION_OK;
    await genericLog(`Started compass calibration (mode ${mode})`, { code }, { fieldCalMode: mode });
  } catch (error) {
    await reportCommandFailure(error, 'Could not start calibration', LogMap.START_CALIBRATION_FAILED);
  }
}

export async function stopLiveCalibration(): Promise<void> {
  try {
    await useInstrumentStore().stop();
    await genericLog('Stopped compass calibration', { code: LogMap.STOP_CALIBRATION_OK });
  } catch (error) {
    await reportCommandFailure(error, 'Could not stop calibration', LogMap.STOP_CALIBRATION_FAILED);
  }
}
