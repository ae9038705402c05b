/*
 * Builds functions that turn one data line into a record of named values. The splitting is left to
 * `split-values`; the code here names the items and fails on a line that has none. Without
 * parameter descriptors, names come from the text or the position, and text that reads as a number
 * becomes one. The function from `parseMultipleLinesValues` remembers its place between lines, so
 * it must not be shared between replies.
 */
import type { ReplyLimits } from '../types';
import { parseReplyNumber } from './parse-reply-number';
import {
  type ReplyValue,
  type ReplyValueDescriptor,
  splitLimitValues,
  splitTypedValues,
  type ValueItem,
} from './split-values';

type DataParser<Result> = (line: Uint8Array) => Result;
type ValueRecord = Record<string, ReplyValue>;

const noValue = 'Expected one value got none';

export function parseSingleValue(
  useNMEA: boolean,
  parameter?: ReplyValueDescriptor,
): DataParser<ValueRecord> {
  return (line) => {
    const items = [...splitTypedValues(useNMEA, line, parameter && [parameter])];
    if (items.length === 0) throw new Error(noValue);
    if (items.length > 1) throw new Error('Expected one value got more than one');
    const [key, value] = nameItem(items[0], 'unknown1_0');
    return Object.fromEntries([[key, parameter ? value : readUntyped(value)]]);
  };
}

export function parseMultipleValues(
  useNMEA: boolean,
  parameters?: readonly ReplyValueDescriptor[],
): DataParser<ValueRecord> {
  return (line) => toRecord([...splitTypedValues(useNMEA, line, parameters)], 'unknown2', !parameters);
}

/**
 * Without NMEA framing, a set of values can be spread over several lines, or each line can contain its own set. The
 * parameters therefore continue from line to line, and start again with the line after the last parameter.
 */
export function parseMultipleLinesValues(
  useNMEA: boolean,
  parameters?: readonly ReplyValueDescriptor[],
): DataParser<ValueRecord> {
  let taken = 0;
  return (line) => {
    // With 3 parameters and unframed lines of 2, 1 and 2 values, the lines start at parameters 0,
    // 2 and 0.
    if (parameters && taken >= parameters.length) taken = 0;
    const items = [...splitTypedValues(useNMEA, line, useNMEA ? parameters : parameters?.slice(taken))];
    taken += items.length;
    return toRecord(items, 'unknown3', !parameters);
  };
}

export function parseMultipleLimits(
  useNMEA: boolean,
  parameters?: readonly ReplyValueDescriptor[],
): DataParser<Record<string, ReplyLimits | false>> {
  return (line) => {
    const items = [...splitLimitValues(useNMEA, line, parameters)];
    if (items.length === 0) throw new Error(noValue);
    // The index counts all items, so an unlabelled one in second place is `limit_1`. If a label
    // occurs twice, the later limits win.
    return Object.fromEntries(items.map(({ label, value }, index) => [label ?? `limit_${index}`, value]));
  };
}

function toRecord(items: ValueItem<ReplyValue>[], unknownName: string, isUntyped: boolean): ValueRecord {
  if (items.length === 0) throw new Error(noValue);
  return Object.fromEntries(
    items.map(({ label, value }, index) => {
      const isBare = label === undefined && typeof value === 'string';
      const item = { label, value: isBare ? value.replace(/["']/g, '') : value };
      const [key, named] = nameItem(item, `${unknownName}_${index}`);
      return [key, isUntyped ? readUntyped(named) : named];
    }),
  );
}

/** If an item has no label, its text can contain one, as in `IP=10.0.0.1`. */
function nameItem({ label, value }: ValueItem<ReplyValue>, unknownName: string): [string, ReplyValue] {
  if (label !== undefined) return [label, value];
  const equals = typeof value === 'string' ? value.indexOf('=') : -1;
  if (typeof value !== 'string' || equals === -1) return [unknownName, value];
  // Splits at the first equals sign: `A=B=C` gives the key `A` and the value `B=C`.
  return [value.slice(0, equals), value.slice(equals + 1)];
}

/**
 * `??` keeps a parsed 0, which `||` would replace with the original text.
 */
const readUntyped = (value: ReplyValue): ReplyValue =>
  typeof value === 'string' && value !== '' ? (parseReplyNumber(value) ?? value) : value;
