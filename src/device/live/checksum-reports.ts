import { genericLog, LogMap, type LogCode } from '../../core';

/** A noisy line damages thousands of records an hour, which must bury neither the user nor the log. */
const QUIET_MINUTES = 5;

interface ReportTexts {
  code: LogCode;
  /** Begins every report. */
  message: string;
}

/**
 * Returns what reports a damaged record: the first at once, all that follow in one count from time to time.
 * The kind names its data, if there are several; `details` are for the log alone.
 */
export function createChecksumReports(
  notifyUser: boolean,
  { code, message: start }: ReportTexts = { code: LogMap.CHECKSUM_FAILED, message: 'Checksum failed for' },
): (kind: string, details?: string) => void {
  let isQuiet = false;
  /** Records that came in the quiet time, by kind. */
  const untold = new Map<string, number>();

  function tell(message: string, details = ''): void {
    isQuiet = true;
    setTimeout(tellRest, QUIET_MINUTES * 60_000);
    void genericLog(message + details, {
      level: 'DEBUG',
      code,
      notifyUser,
      notifyOptions: { color: 'warning', message },
    });
  }

  function tellRest(): void {
    isQuiet = false;
    if (untold.size === 0) return;
    const kinds = [...untold].map(([kind, count]) => `${kind} (${count})`.trim());
    untold.clear();
    tell(`${start} ${kinds.join(', ')} in ${QUIET_MINUTES} minutes`);
  }

  return (kind, details) => {
    if (isQuiet) untold.set(kind, (untold.get(kind) ?? 0) + 1);
    else tell(`${start} ${kind}`.trim(), details);
  };
}
