import { genericLog, LogMap, type LogCode } from '../../core';

/** Minutes between two reports. A noisy line damages thousands of records an hour, too many for notices and for the log. */
const QUIET_MINUTES = 5;

interface ReportTexts {
  code: LogCode;
  /** The beginning of every report. */
  message: string;
}

/**
 * Returns a function that reports a damaged record: the first record at once, later records as one count every few
 * minutes. `kind` names the data, if there are several kinds; `details` are only for the log.
 * @param canNotify is asked for each report: by then, the connection that delivered the records may have ended
 */
export function createChecksumReports(
  canNotify: () => boolean,
  { code, message: start }: ReportTexts = { code: LogMap.CHECKSUM_FAILED, message: 'Checksum failed for' },
): (kind: string, details?: string) => void {
  let isQuiet = false;
  /** The number of unreported damaged records of each kind. */
  const unreported = new Map<string, number>();

  function report(message: string, details = ''): void {
    isQuiet = true;
    setTimeout(reportRest, QUIET_MINUTES * 60_000);
    void genericLog(message + details, {
      level: 'DEBUG',
      code,
      notifyUser: canNotify(),
      notifyOptions: { color: 'warning', message },
    });
  }

  function reportRest(): void {
    isQuiet = false;
    if (unreported.size === 0) return;
    const kinds = [...unreported].map(([kind, count]) => `${kind} (${count})`.trim());
    unreported.clear();
    report(`${start} ${kinds.join(', ')} in ${QUIET_MINUTES} minutes`);
  }

  return (kind, details) => {
    if (isQuiet) unreported.set(kind, (unreported.get(kind) ?? 0) + 1);
    else report(`${start} ${kind}`.trim(), details);
  };
}
