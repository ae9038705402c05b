import type { ReplyLimits } from '../types';
import { parseReplyNumber } from './parse-reply-number';

/** A range, a text in quotes, or a number. */
const limitElement = /\[([^[\]]+);([^[\];]*)\]|'([^']*)'|"([^"]*)"|(-?\d+(?:\.\d+)?)/g;

/** Reads limits such as `([-20;0];-100)`. Returns false if the text contains no limits. */
export function parseLimitList(text: string): ReplyLimits | false {
  if (!text.startsWith('(') || !text.endsWith(')')) return false;
  const limits: ReplyLimits = { ranges: [], values: [] };
  for (const [, min, max, single, double, number] of text.slice(1, -1).matchAll(limitElement)) {
    if (min !== undefined) limits.ranges.push({ min: readBound(min), max: readBound(max) });
    else limits.values.push(single ?? double ?? Number(number));
  }
  return limits.ranges.length + limits.values.length > 0 && limits;
}

/** Returns undefined for an empty bound, which means no limit on that side. */
function readBound(text: string): number | string | undefined {
  if (/^'.*'$/.test(text)) return text.slice(1, -1);
  return text === '' ? undefined : parseReplyNumber(text);
}
