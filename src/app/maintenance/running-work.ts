import { breaksOffWork, useConnectionStore, useInstrumentStore } from '../../device';
import { useInstrumentResetStore } from './instrument-reset-store';
import { useRecorderStore } from './recorder-store';

/**
 * Work that has the instrument to itself for long. While it runs, no measurement begins and nobody else restarts or
 * erases the instrument. What would only be lost with the link or the page stands in `interrupted-work.ts`.
 */
interface RunningWork {
  /** What the application does, as a sentence without its full stop. */
  text: string;
  /** The route that the user stays on until it has ended. */
  page?: string;
}

export function runningWork(): RunningWork | undefined {
  if (useInstrumentStore().isUpdatingFw)
    return { text: 'A firmware upgrade is in progress', page: 'maintenance' };
  const { downloading, isCanceling } = useRecorderStore();
  // After a cancel, only the file is still to be completed.
  if (downloading && !isCanceling) return { text: 'A file is being downloaded from the recorder' };
  if (useInstrumentResetStore().isResetting) {
    return { text: 'The instrument is being reset to factory defaults' };
  }
  if (useInstrumentStore().isClearingLogs) return { text: 'The instrument logs are being cleared' };
  return undefined;
}

/** Why no measurement can begin now: it would break off this work, or reach an instrument that can't take it yet. */
export function measurementBlocker(): string | undefined {
  if (useRecorderStore().isErasing) return 'The recorder is being erased';
  if (useInstrumentStore().isTransparent) return 'The instrument is in transparent mode';
  return (
    runningWork()?.text ?? (useInstrumentStore().isRebooting ? 'The instrument is restarting' : undefined)
  );
}

/** An instrument that comes back is logged in to and read first: nothing else may get in between. */
export function isRecoveringFromRestart(): boolean {
  const { isRebooting, isClearingLogs, instrument } = useInstrumentStore();
  const hasNewLink = instrument?.isConnected === true; // though the instrument is still the one before
  return isRebooting || isClearingLogs || (hasNewLink && !useConnectionStore().isReady);
}

/** Whether lines may go out that no answer is waited for, as a GNSS receiver's sentences. */
export const canForwardSentences = (): boolean =>
  !isRecoveringFromRestart() && !runningWork() && !useInstrumentStore().isTransparent;

/** Why a written command isn't sent while other work runs. */
export function commandBlocker(line: string): string | undefined {
  const work = runningWork();
  return work && breaksOffWork(line) ? `${work.text}. This command would interrupt it.` : undefined;
}
