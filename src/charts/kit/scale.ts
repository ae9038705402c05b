/*
 * Converts between axis values and pixels by linear interpolation. Neither the interval nor the
 * pixel range has to ascend, so inverted axes and upward Y axes need no special case.
 */
import type { ValueInterval } from './types';

/** Converts axis values to pixels and back, along one direction. */
export interface Scale {
  interval: Readonly<ValueInterval>;
  /** Pixels at the interval's start and end. */
  from: number;
  to: number;
}

export function toPixel({ interval, from, to }: Scale, value: number): number {
  // A value interval without length maps to the middle of the range. Otherwise 2.5 in 0 to 10,
  // drawn from pixel 200 to 0, gives 150.
  const span = interval.end - interval.start;
  return span === 0 ? (from + to) / 2 : from + ((value - interval.start) / span) * (to - from);
}

export function toValue({ interval, from, to }: Scale, pixel: number): number {
  if (from === to) return interval.start;
  return interval.start + ((pixel - from) / (to - from)) * (interval.end - interval.start);
}

export function isSameInterval(a: Readonly<ValueInterval>, b: Readonly<ValueInterval>): boolean {
  return a.start === b.start && a.end === b.end;
}

export function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high);
}
