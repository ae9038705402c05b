/*
 * Cuts a reply line into items and pairs each with a label and, for values, the type its
 * descriptor asks for. Both generators decode the line, split it at commas and let `labelItems`
 * find the descriptor, by label in framed replies and by position in plain ones. They work lazily:
 * an item that cannot be converted throws only when the caller reaches it, after earlier items
 * have been delivered.
 */
import { atPlace } from '../at-place';
import type { AllowedValue, ParameterType, ReplyLimits } from '../types';
import { parseReplyDate } from './dates';
import { parseLimitList } from './limits';
import { decodeText } from './line-parser';
import { parseReplyNumber } from './parse-reply-number';

/** Describes one parameter of a reply. */
export interface ReplyValueDescriptor {
  /**
   * Becomes the label of the value and the prefix of its error messages.
   */
  apiName: string;
  /** The instrument's keyword: the label in framed replies. */
  argumentName: string;
  type: ParameterType;
  required: boolean;
  /**
   * If left out, the text of an `enum`, `values` or `static` parameter is returned as received,
   * including quotes.
   */
  validValues?: readonly AllowedValue[];
}

export type ReplyValue = number | string | boolean | Date;

export interface ValueItem<Value> {
  /** The `apiName` of the parameter, or the label in the reply if no parameter has this name. */
  label?: string;
  value: Value;
}

type Descriptors = readonly ReplyValueDescriptor[] | undefined;

/** Splits a line into its values. Without NMEA framing, the values have the order of the descriptors. */
export function* splitTypedValues(
  useNMEA: boolean,
  line: Uint8Array,
  descriptors: Descriptors,
): Generator<ValueItem<ReplyValue>> {
  for (const { label, text, descriptor } of labelItems(useNMEA, splitOutsideQuotes(line), descriptors)) {
    // `atPlace` puts the name in front of the error, as in `maxVelocity: Expected number, got
    // garbage`. Without a descriptor the value stays text.
    const value = descriptor ? atPlace(descriptor.apiName, () => convert(text, descriptor)) : text;
    yield { label, value };
  }
}

/** Splits a line into its limits. The value is false for an item without limits. */
export function* splitLimitValues(
  useNMEA: boolean,
  line: Uint8Array,
  descriptors: Descriptors,
): Generator<ValueItem<ReplyLimits | false>> {
  // Limits separate their parts with semicolons, so `([-20;0];-100),()` splits into two items. An
  // empty line has to be handled separately, because `split` would return one empty item.
  const items = line.length === 0 ? [] : decodeText(line).split(',');
  for (const { label, text } of labelItems(useNMEA, items, descriptors)) {
    yield { label, value: parseLimitList(text) };
  }
}

function splitOutsideQuotes(line: Uint8Array): string[] {
  if (line.length === 0) return [];
  const text = decodeText(line);
  const items: string[] = [];
  let start = 0;
  let isQuoted = false;
  for (let index = 0; index < text.length; index++) {
    // A doubled quote switches twice and so changes nothing: in `5,"a, ""b""",6` the comma after
    // `a` stays inside the second of three items.
    if (text[index] === '"') isQuoted = !isQuoted;
    if (text[index] === ',' && !isQuoted) {
      items.push(text.slice(start, index));
      start = index + 1;
    }
  }
  // The last item has no comma behind it. After a trailing comma it is empty.
  items.push(text.slice(start));
  return items;
}

function* labelItems(useNMEA: boolean, items: string[], descriptors: Descriptors) {
  for (const [index, item] of items.entries()) {
    if (useNMEA) {
      // Only the first `=` separates the label, so the value may contain others.
      const equals = item.indexOf('=');
      if (equals === -1) throw new Error('Did not find = in value part');
      const argumentName = item.slice(0, equals);
      const descriptor = descriptors?.find((candidate) => candidate.argumentName === argumentName);
      yield { label: descriptor?.apiName ?? argumentName, text: item.slice(equals + 1), descriptor };
    } else {
      // Items beyond the end of the list get neither a label nor a descriptor.
      const descriptor = descriptors?.[index];
      yield { label: descriptor?.apiName, text: item, descriptor };
    }
  }
}

function convert(text: string, descriptor: ReplyValueDescriptor): ReplyValue {
  switch (descriptor.type) {
    case 'number': {
      const number = parseReplyNumber(text);
      if (number === undefined) throw new Error('Expected number, got garbage');
      return number;
    }
    case 'boolean':
      // The length is tested first, so `true` is reported as a wrong length and `2` as garbage.
      if (text.length !== 1) throw new Error('Expected boolean (1|0), got invalid data length');
      if (text !== '0' && text !== '1') throw new Error('Expected boolean (1|0), got garbage');
      return text === '1';
    case 'string':
      if (!text.startsWith('"')) throw new Error('Missing string start (")');
      // A single `"` passes both the start and the end test, hence the minimum length.
      if (text.length < 2 || !text.endsWith('"')) throw new Error('Missing string end (")');
      return text.slice(1, -1);
    case 'Date':
      return parseReplyDate(removeQuotes(text));
    case 'enum':
    case 'values':
    case 'static':
      return findAllowedValue(text, descriptor);
    default:
      throw new Error('Unsupported value type');
  }
}

function findAllowedValue(text: string, { apiName, type, validValues }: ReplyValueDescriptor): AllowedValue {
  if (!validValues) return text;
  for (const allowed of validValues) {
    // The first match in the list wins: if a boolean is listed before the number 1, the text `1`
    // gives true.
    if (typeof allowed === 'boolean' && (text === '0' || text === '1')) return text === '1';
    // Compares as numbers, so `6.250` matches 6.25.
    if (typeof allowed === 'number' && parseReplyNumber(text) === allowed) return allowed;
    if (typeof allowed === 'string' && removeQuotes(text) === allowed) return allowed;
  }
  throw new Error(`Value returned ${text} is not a valid value for ${apiName} (type: ${type})`);
}

/**
 * Removes one pair of equal quotes, single or double. A lone quote or a mixed pair stays.
 */
const removeQuotes = (text: string): string => (/^(["']).*\1$/s.test(text) ? text.slice(1, -1) : text);
