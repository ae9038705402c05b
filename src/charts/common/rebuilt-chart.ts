import type { ChartXY } from '../kit';
import type { XAxisStrategy } from './types';

/** A rebuilt chart follows its data where the old one did, and a paused one stays where it was. */
export function goOnAs(
  before: ChartXY,
  now: ChartXY,
  { strategy }: XAxisStrategy,
  pauseScrolling: boolean,
): void {
  if (!before.axisY.isStopped) now.axisY.fit();
  if (strategy !== 'scrolling') {
    if (!before.axisX.isStopped) now.axisX.fit();
  } else if (pauseScrolling) {
    now.axisX.setInterval(before.axisX.interval);
  }
}
