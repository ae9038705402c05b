import { timeZone } from '../../../core';
import type { XAxisStrategy } from '../../components/common/types';

/** Title with the time of a slice: the time of day, or the time since the start if the clock was never set. */
export function sliceTitle(
  time: number,
  { tickFormat }: XAxisStrategy,
  formatDuration: (milliseconds: number) => string,
): string {
  void timeZone.value; // Vue then updates the title if the time zone changes
  return `Slice @ ${tickFormat === 'dateTime' ? new Date(time).toLocaleTimeString() : formatDuration(time)}`;
}
