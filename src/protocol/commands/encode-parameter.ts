/*
 * Encodes single parameter values, either as "name=value," for a text line or as bytes for a
 * binary command. Both ways go through checkValue, which admits only texts and finite numbers and
 * applies the limits. The text form first converts booleans and dates; the byte form does not, and
 * so rejects them. Numbers in byte commands end in encodeNumber, where the type of the parameter
 * decides the width.
 */
import type { CommandType, OstrimaType, ParameterLimit } from '../types';
import { checkLimits } from './check-limits';
import type { ParameterEntry } from './parameter-map';

interface ParameterContext {
  /** Names the command function and the parameter in messages. */
  name: string;
  parameter: ParameterEntry;
  limit: ParameterLimit | undefined;
}

const encoder = new TextEncoder();

/** Encodes a value for a command line, with a comma after it. */
export function encodeTextParameter(type: CommandType, value: unknown, context: ParameterContext): string {
  const { argument, apiType } = context.parameter;
  // A query sends just the names of the parameters marked true; false leaves a name out.
  if (type === 'GETSPECIFIED' || type === 'GETSPECIFIEDLIMIT') {
    if (typeof value !== 'boolean') throw new Error('Unsupported GET value type, must be a boolean');
    return value ? `${argument},` : '';
  }
  if (value == null) return '';
  // Such a parameter has no value to send, so anything but null or undefined, even false, sends
  // its name.
  if (apiType === 'void') return `${argument},`;

  // The conversion has to come first, because checkValue refuses booleans and dates, and so the
  // limits apply to the value as sent.
  const sent = checkValue(toSentValue(value, context.parameter), context, '');
  if (typeof sent === 'number') return `${argument}=${sent},`;
  // A quote would start another parameter, and a line end another command.
  // eslint-disable-next-line no-control-regex
  if (/["\x00-\x1f\x7f]/.test(sent)) throw new TypeError(`${context.name} contains invalid characters`);
  return `${argument}="${sent}",`;
}

function toSentValue(value: unknown, { apiType }: ParameterEntry): unknown {
  if (apiType === 'boolean') return value ? 1 : 0;
  // The first 19 characters are the date and time in UTC, without the fraction and the "Z". An
  // invalid date throws here.
  if (value instanceof Date) return value.toISOString().slice(0, 19).replace('T', ' ');
  return value;
}

/** Encodes a value for a byte command. */
export function encodeByteParameter(value: unknown, context: ParameterContext): Uint8Array {
  const { apiType, ostrimaType } = context.parameter;
  // Bytes are sent as they are, without a length or type added.
  if (apiType === 'Uint8Array' && value instanceof Uint8Array) {
    if (context.limit) checkLimits(context.name, value, context.limit);
    return value;
  }
  const sent = checkValue(value, context, ' in ostrima');
  return typeof sent === 'string' ? encoder.encode(sent) : encodeNumber(sent, ostrimaType, context.name);
}

function checkValue(value: unknown, { name, limit }: ParameterContext, dialect: string): string | number {
  if (typeof value !== 'string' && typeof value !== 'number') {
    throw new TypeError(`Unsupported parameter type: ${typeof value}${dialect}`);
  }
  // NaN has to be caught here, since every comparison with it is false and it would pass the range
  // checks.
  if (typeof value === 'number' && !Number.isFinite(value)) throw new TypeError(`${name} is not a number`);
  if (limit) checkLimits(name, value, limit);
  return value;
}

const widths = {
  BYTE: { length: 1, greatest: 255 },
  BCD: { length: 1, greatest: 99 },
  WORD: { length: 2, greatest: 65_535 },
  DWORD: { length: 4, greatest: 4_294_967_295 },
} as const;

function encodeNumber(value: number, type: OstrimaType | undefined, name: string): Uint8Array {
  if (!Number.isInteger(value) || value < 0) throw new RangeError(`${name} is not a whole number from 0 up`);
  // Without a type a number takes as many bytes as it needs, at least one, up to the greatest
  // DWORD.
  const { length, greatest } = type ? widths[type] : { ...widths.DWORD, length: 1 };
  if (value > greatest) throw new RangeError(`Value is larger than ${greatest.toLocaleString('en-US')}.`);
  // Each decimal digit takes four bits: 42 becomes 0x42.
  if (type === 'BCD') return Uint8Array.of((Math.floor(value / 10) << 4) | (value % 10));
  const bytes: number[] = [];
  // Puts the lowest byte first and pads with zeros to the width: 300 gives 44, 1 as a WORD and 44,
  // 1, 0, 0 as a DWORD. Division is used because bit operators would treat values from 2^31 up as
  // negative.
  for (let rest = value; rest > 0 || bytes.length < length; rest = Math.floor(rest / 256)) {
    bytes.push(rest % 256);
  }
  return Uint8Array.from(bytes);
}
