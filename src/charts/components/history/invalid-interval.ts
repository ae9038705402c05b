import { nextTick } from 'vue';
import { genericError, LogMap } from '../../../core';

let isTold = false;

/** All charts of a page get their interval at once: the first one tells the user for all of them. */
export function reportInvalidInterval(): void {
  if (isTold) return;
  isTold = true;
  void nextTick(() => (isTold = false));
  const message = 'xInterval is not valid';
  void genericError(message, {
    code: LogMap.UPDATE_CHART_FAILED,
    notifyUser: true,
    notifyOptions: { message },
  });
}
