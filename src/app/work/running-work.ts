import { breaksOffWork, useConnectionStore, useInstrumentStore } from '../../device';
import { useAppStore } from '../app-store/app-store';
import { useSupportFileStore } from '../support/support-file-store';
import { useInstrumentResetStore } from '../maintenance/instrument-reset-store';
import { useRecorderStore } from '../maintenance/recorder-store';
import { useUpgradeAdviceStore } from '../maintenance/upgrade-advice-store';

/**
 * Long-running work that needs the instrument for itself. In the meantime, the application starts no measurement and
 * does not restart or erase the instrument. Work that is lost only when the connection or the page closes is listed
 * in `interrupted-work.ts`.
 */
interface RunningWork {
  /** Describes the work in a sentence without its final period. */
  text: string;
  /** The route that the user cannot leave until the work has ended. */
  page?: string;
}

export function runningWork(): RunningWork | undefined {
  if (useInstrumentStore().isUpdatingFw)
    return { text: 'A firmware upgrade is in progress', page: 'maintenance' };
  const { downloading, isCanceling } = useRecorderStore();
  // A canceled download only has to complete its file.
  if (downloading && !isCanceling) return { text: 'A file is being downloaded from the recorder' };
  if (useInstrumentResetStore().isResetting) {
    return { text: 'The instrument is being reset to factory defaults' };
  }
  if (useInstrumentStore().isClearingLogs) return { text: 'The instrument logs are being cleared' };
  return undefined;
}

/** Returns what the instrument is busy with, or undefined. */
export function busyReason(): string | undefined {
  if (useRecorderStore().isErasing) return 'The recorder is being erased';
  if (useInstrumentStore().isTransparent) return 'The instrument is in transparent mode';
  return (
    runningWork()?.text ?? (useInstrumentStore().isRebooting ? 'The instrument is restarting' : undefined)
  );
}

/** Returns what a command that has not been sent yet is waiting for. */
export function commandDelay(): string {
  if (useSupportFileStore().isCollecting) return 'The data for the support file is being collected';
  return busyReason() ?? 'The instrument has not finished answering other commands';
}

/** Returns why no measurement or upgrade can start now and nothing can be reset, or undefined. */
export const measurementBlocker = (): string | undefined => busyReason() ?? useUpgradeAdviceStore().writing;

/** Whether the instrument is restarting, or has restarted and the login and the first reads are not complete. */
export function isRecoveringFromRestart(): boolean {
  const { isRebooting, isClearingLogs, instrument } = useInstrumentStore();
  const hasNewLink = instrument?.isConnected === true; // `instrument` is replaced only after the login
  return isRebooting || isClearingLogs || (hasNewLink && !useConnectionStore().isReady);
}

/** Whether lines can be sent that the instrument does not answer, such as the sentences of a GNSS receiver. */
export const canForwardSentences = (): boolean =>
  !isRecoveringFromRestart() && !runningWork() && !useInstrumentStore().isTransparent;

/** Returns why a command that the user typed cannot be sent now, or undefined. */
export function commandBlocker(line: string): string | undefined {
  const work = runningWork()?.text;
  return work && breaksOffWork(line) ? wouldInterrupt(work) : firmwareBlocker(line);
}

/** The same as `commandBlocker`, but only protects the writing of firmware. Applies in developer mode too. */
export function firmwareBlocker(line: string): string | undefined {
  if (!breaksOffWork(line)) return undefined;
  const { hasStarted, hasProgrammingError, verifyDvlError } = useAppStore().firmwarePageState;
  // After a failure, the page itself advises a restart. In any other phase, the command would wait for the end of the current
  // exchange, and then disturb the next one.
  const isUpgrading = hasStarted && !hasProgrammingError && !verifyDvlError;
  const work = useUpgradeAdviceStore().writing ?? (isUpgrading ? runningWork()?.text : undefined);
  return work && wouldInterrupt(work);
}

const wouldInterrupt = (work: string) => `${work}. This command would interrupt it.`;
