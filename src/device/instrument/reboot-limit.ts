import { genericLog, LogMap } from '../../core';
import { RESTART_LIMIT_MS } from '../text/restart';
import { useConnectionStore } from '../connection/connection-store';

/** Waits for a restarting instrument. If it doesn't respond in time, its connection is closed. */
export async function withinRebootTime<T>(wait: () => Promise<T>): Promise<T> {
  const timer = setTimeout(() => {
    void genericLog('Timeout reached, aborting connect', {
      level: 'DEBUG',
      code: LogMap.FIRMWARE_UPGRADE_FAILURE,
    });
    void useConnectionStore().abortConnect();
  }, RESTART_LIMIT_MS);
  try {
    return await wait();
  } finally {
    clearTimeout(timer);
  }
}
