import { genericLog, LogMap } from '../../core';

/** A noisy line damages thousands of records an hour, which must bury neither the user nor the log. */
const QUIET_MINUTES = 5;

function tell(notice: string, text: string): void {
  void genericLog(text, {
    level: 'DEBUG',
    code: LogMap.CHECKSUM_FAILED,
    notifyUser: true,
    notifyOptions: { color: 'warning', message: notice },
  });
}

/**
 * Returns what reports a damaged record: the first of a kind at once, those that follow in one count.
 * The user is shown the notice, which names the kind; `text` is for the log.
 */
export function createChecksumReports(): (notice: string, text?: string) => void {
  /** Records not told of yet, by notice. */
  const untold = new Map<string, number>();

  function keepQuiet(notice: string, text: string): void {
    untold.set(notice, 0);
    setTimeout(() => {
      const count = untold.get(notice)!;
      untold.delete(notice);
      if (count === 0) return;
      const more = ` (${count} more in ${QUIET_MINUTES} minutes)`;
      tell(notice + more, text + more);
      keepQuiet(notice, text);
    }, QUIET_MINUTES * 60_000);
  }

  return (notice, text = notice) => {
    const count = untold.get(notice);
    if (count !== undefined) {
      untold.set(notice, count + 1);
      return;
    }
    tell(notice, text);
    keepQuiet(notice, text);
  };
}
