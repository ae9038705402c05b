import { genericLog, LogMap } from '../../core';

/** Tells the user what the data lack. Nothing has failed. */
export function notifyMissingData(message: string): void {
  void genericLog(message, {
    level: 'DEBUG',
    code: LogMap.COMPASS_CALIBRATION_FAILED,
    notifyUser: true,
    notifyOptions: { message },
  });
}
