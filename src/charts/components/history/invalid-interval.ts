import { nextTick } from 'vue';
import { LogMap, reportFailure } from '../../../core';

let isTold = false;

/** All charts of a page get their interval at once: the first one tells the user for all of them. */
export function reportInvalidInterval(): void {
  if (isTold) return;
  isTold = true;
  void nextTick(() => (isTold = false));
  void reportFailure('xInterval is not valid', { code: LogMap.UPDATE_CHART_FAILED });
}
