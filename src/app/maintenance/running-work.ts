import { useInstrumentStore } from '../../device';
import { useInstrumentResetStore } from './instrument-reset-store';
import { useRecorderStore } from './recorder-store';

/** What the application does on the instrument for long, and the end of the link would break off. */
export function runningWork(): string | undefined {
  if (useInstrumentStore().isUpdatingFw) return 'The firmware is being upgraded';
  if (useRecorderStore().downloading) return 'A file of the recorder is being downloaded';
  if (useInstrumentResetStore().isResetting) return 'The instrument is being reset to its factory state';
  return undefined;
}

/** Why no measurement can begin now: it would break off this work, or reach an instrument that can't take it yet. */
export function obstacleToMeasuring(): string | undefined {
  const { isRebooting, isClearingLogs } = useInstrumentStore();
  if (useRecorderStore().isErasing) return 'The recorder is being erased';
  return runningWork() ?? (isRebooting || isClearingLogs ? 'The instrument is restarting' : undefined);
}
