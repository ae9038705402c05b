import { genericLog, LogMap } from '../../core';

/** A noisy line damages thousands of records an hour, which must bury neither the user nor the log. */
const QUIET_MINUTES = 5;

/**
 * Returns what reports a damaged record: the first at once, all that follow in one count from time to time.
 * The kind names its data; `details` are for the log alone.
 */
export function createChecksumReports(notifyUser: boolean): (kind: string, details?: string) => void {
  let isQuiet = false;
  /** Records that came in the quiet time, by kind. */
  const untold = new Map<string, number>();

  function tell(message: string, details = ''): void {
    isQuiet = true;
    setTimeout(tellRest, QUIET_MINUTES * 60_000);
    void genericLog(message + details, {
      level: 'DEBUG',
      code: LogMap.CHECKSUM_FAILED,
      notifyUser,
      notifyOptions: { color: 'warning', message },
    });
  }

  function tellRest(): void {
    isQuiet = false;
    if (untold.size === 0) return;
    const kinds = [...untold].map(([kind, count]) => `${kind} (${count})`);
    untold.clear();
    tell(`Checksum failed for ${kinds.join(', ')} in ${QUIET_MINUTES} minutes`);
  }

  return (kind, details) => {
    if (isQuiet) untold.set(kind, (untold.get(kind) ?? 0) + 1);
    else tell(`Checksum failed for ${kind}`, details);
  };
}
