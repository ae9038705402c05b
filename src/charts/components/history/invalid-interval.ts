import { nextTick } from 'vue';
import { LogMap, reportFailure } from '../../../core';

let isReported = false;

/** Reports an invalid interval once, although all charts of a page receive it at the same time. */
export function reportInvalidInterval(): void {
  if (isReported) return;
  isReported = true;
  void nextTick(() => (isReported = false));
  void reportFailure('xInterval is not valid', { code: LogMap.UPDATE_CHART_FAILED });
}
