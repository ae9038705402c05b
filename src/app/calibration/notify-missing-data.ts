import { genericLog, LogMap } from '../../core';

/** Notifies the user that the data is incomplete. This is not a failure. */
export function notifyMissingData(message: string): void {
  void genericLog(message, {
    level: 'DEBUG',
    code: LogMap.COMPASS_CALIBRATION_FAILED,
    notifyUser: true,
    notifyOptions: { message },
  });
}
