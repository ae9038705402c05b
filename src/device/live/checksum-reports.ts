import { genericLog, LogMap, type LogCode } from '../../core';

/** A noisy line damages thousands of records an hour, which must bury neither the user nor the log. */
const QUIET_MINUTES = 5;

interface ReportTexts {
  code: LogCode;
  /** Begins every report. */
  message: string;
}

/**
 * Returns a function that reports a damaged record: the first record at once, later records as one count every few
 * minutes. The kind names its data, if there are several; `details` are for the log alone.
 * @param canNotify is asked for each report: by then, the connection that delivered the records may have ended
 */
export function createChecksumReports(
  canNotify: () => boolean,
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
      notifyUser: canNotify(),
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
