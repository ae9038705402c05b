import type { XAxisStrategy } from '../../components/common/types';

/** Names the moment of a slice: by the clock, or as a time since some start. */
export function sliceTitle(
  time: number,
  { tickFormat }: XAxisStrategy,
  formatDuration: (milliseconds: number) => string,
): string {
  return `Slice @ ${tickFormat === 'dateTime' ? new Date(time).toLocaleTimeString() : formatDuration(time)}`;
}
