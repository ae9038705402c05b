import type { ReplyLimits } from '../types';
import { readNumber } from './read-number';

/** A range, a text in quotes, or a number. */
const limitElement = /\[([^[\]]+);([^[\];]*)\]|'([^']*)'|"([^"]*)"|(-?\d+(?:\.\d+)?)/g;

/** Reads a limits item such as `([-20;0];-100)`; false when the text is none. */
export function parseLimitList(text: string): ReplyLimits | false {
  if (!text.startsWith('(') || !text.endsWith(')')) return false;
  const limits: ReplyLimits = { ranges: [], values: [] };
  for (const [, min, max, single, double, number] of text.slice(1, -1).matchAll(limitElement)) {
    if (min !== undefined) limits.ranges.push({ min: readBound(min), max: readBound(max) });
    else limits.values.push(single ?? double ?? Number(number));
  }
  return limits.ranges.length + limits.values.length > 0 && limits;
}

/** An empty bound leaves its side of the range open. */
function readBound(text: string): number | string | undefined {
  if (/^'.*'$/.test(text)) return text.slice(1, -1);
  return text === '' ? undefined : readNumber(text);
}
