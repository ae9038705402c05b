import { detailsOf, type About, type Column, type Field, type Read } from './field';
import {
  bytesOf,
  readStoredNumber,
  readNumbers,
  type Scaling,
  type StoredNumber,
  type StoredType,
} from './stored-number';

/** How a stored number is converted to the member's value. x 0.01 and / 100 can differ in the last digit. */
interface Scaled<R = never> extends Column {
  readonly times?: number | ((record: R) => number);
  readonly divide?: number | ((record: R) => number);
  readonly convert?: (stored: number) => number;
  /** The stored number that means "no value". It is read as negative infinity. */
  readonly missing?: number;
}

/** A stored number that stands for a text. */
export interface Coded extends Column {
  readonly texts: readonly string[] | Readonly<Record<number, string>> | ((code: number) => string);
  /** The text for all other numbers; "Unknown" if undefined. */
  readonly otherText?: string | ((code: number) => string);
  /** If set, reading the member throws this message for all other numbers, and the column is empty. */
  readonly refusal?: string;
}

export const u8 = storedAs('u8');
export const i8 = storedAs('i8');
export const u16 = storedAs('u16');
export const i16 = storedAs('i16');
export const u32 = storedAs('u32');
export const i32 = storedAs('i32');
export const f32 = storedAs('f32');
export const f64 = storedAs('f64');

function storedAs(type: StoredType) {
  const bytes = bytesOf[type];
  function number(offset: number, about: Coded): Field<string>;
  function number<R = unknown>(offset: number, about?: About<Scaled<R>>): Field<number, R>;
  function number(offset: number, about?: About<Scaled | Coded>): Field<string | number, never> {
    const column = detailsOf(about);
    const end = offset + bytes;
    if ('texts' in column) {
      const code: StoredNumber = { type, offset, end, scaling: undefined };
      return { ...codedText((place, at) => readStoredNumber(place, at, code), column), end, column };
    }
    const stored: StoredNumber = { type, offset, end, scaling: scalingOf(column) };
    return {
      read: (place, at) => readStoredNumber(place, at, stored),
      readMany: (place, at, count) => readNumbers(place, at, stored, count),
      number: stored,
      end,
      column,
    };
  }
  return number;
}

function scalingOf({ times, divide, convert, missing = NaN }: Scaled): Scaling | undefined {
  const factor = times ?? divide ?? 1;
  const way = times !== undefined ? 'times' : divide !== undefined ? 'divide' : 'convert';
  if (way === 'convert' && !convert && Number.isNaN(missing)) return undefined;
  return { way, factor, convert: convert ?? ((stored) => stored), missing };
}

/** The texts of a stored number, for a field of any width. */
export function codedText<R>(
  readCode: Read<number, R>,
  { texts, otherText = 'Unknown', refusal }: Coded,
): Pick<Field<string, R>, 'read' | 'readColumn'> {
  const table = texts as Readonly<Record<number, string | undefined>>;
  const knownText = typeof texts === 'function' ? texts : (code: number) => table[code];
  if (refusal === undefined) {
    const textOfOther = typeof otherText === 'function' ? otherText : () => otherText;
    return {
      read(place, at) {
        const code = readCode(place, at);
        return knownText(code) ?? textOfOther(code);
      },
    };
  }
  return {
    read(place, at) {
      const text = knownText(readCode(place, at));
      if (text === undefined) throw new Error(refusal);
      return text;
    },
    readColumn: (place, at) => knownText(readCode(place, at)),
  };
}

// At run time, 10 ** -5 is wrong in its last digit, so the powers are parsed from text.
const powersOfTen = Array.from({ length: 256 }, (_, index) => Number(`1e${index - 128}`));

/** 10 to the power of a signed byte, exactly rounded. */
export function powerOfTen(exponent: number): number {
  return powersOfTen[exponent + 128];
}
