import { detailsOf, type About, type Column, type Field, type RecordBytes } from './field';

/** How a stored number becomes the member's value. Multiplied and divided differ in the last digit. */
export interface Scaled<R = never> extends Column {
  readonly times?: number | ((record: R) => number);
  readonly divide?: number | ((record: R) => number);
  readonly convert?: (stored: number) => number;
  /** The stored number that stands for "no value"; it reads as negative infinity. */
  readonly missing?: number;
}

/** A stored number that stands for a text. */
export interface Coded extends Column {
  readonly texts: readonly string[] | Readonly<Record<number, string>> | ((code: number) => string);
  /** The text of every other number: "Unknown" where nothing is said. */
  readonly otherText?: string;
}

type Get = (view: DataView, at: number) => number;
type Convert = (stored: number, factor: number) => number;

export const u8 = storedAs(1, (view, at) => view.getUint8(at));
export const i8 = storedAs(1, (view, at) => view.getInt8(at));
export const u16 = storedAs(2, (view, at) => view.getUint16(at, true));
export const i16 = storedAs(2, (view, at) => view.getInt16(at, true));
export const u32 = storedAs(4, (view, at) => view.getUint32(at, true));
export const i32 = storedAs(4, (view, at) => view.getInt32(at, true));
export const f32 = storedAs(4, (view, at) => view.getFloat32(at, true));
export const f64 = storedAs(8, (view, at) => view.getFloat64(at, true));

function storedAs(bytes: number, get: Get) {
  function number(offset: number, about: Coded): Field<string>;
  function number<R = unknown>(offset: number, about?: About<Scaled<R>>): Field<number, R & RecordBytes>;
  function number(offset: number, about?: About<Scaled | Coded>): Field<string | number> {
    const column = detailsOf(about);
    const end = offset + bytes;
    if (!('texts' in column)) return { ...scaledNumber(offset, bytes, get, column), end, column };
    const textOf = textsOf(column);
    return { read: (record, at) => textOf(get(record._dataView, at + offset)), end, column };
  }
  return number;
}

function scaledNumber(offset: number, bytes: number, get: Get, scaled: Scaled) {
  const factor = (scaled.times ?? scaled.divide ?? 1) as number | ((record: RecordBytes) => number);
  const factorOf = typeof factor === 'function' ? factor : () => factor;
  const convert = conversionOf(scaled);
  return {
    read: (record: RecordBytes, at: number) => convert(get(record._dataView, at + offset), factorOf(record)),
    readMany(record: RecordBytes, at: number, count: number) {
      const view = record._dataView;
      const recordFactor = factorOf(record);
      const values: number[] = [];
      for (let index = 0; index < count; index++) {
        values.push(convert(get(view, at + offset + index * bytes), recordFactor));
      }
      return values;
    },
  };
}

function conversionOf({ times, divide, convert, missing }: Scaled): Convert {
  let value: Convert = convert ?? ((stored) => stored);
  if (times !== undefined) value = (stored, factor) => stored * factor;
  else if (divide !== undefined) value = (stored, factor) => stored / factor;
  return missing === undefined
    ? value
    : (stored, factor) => (stored === missing ? -Infinity : value(stored, factor));
}

export function textsOf({ texts, otherText = 'Unknown' }: Coded): (code: number) => string {
  if (typeof texts === 'function') return texts;
  const table: Readonly<Record<number, string>> = texts;
  return (code) => table[code] ?? otherText;
}

// Computed at run time, 10 ** -5 is off in its last digit.
const powersOfTen = Array.from({ length: 256 }, (_, index) => Number(`1e${index - 128}`));

/** 10 to the power of a signed byte, as the nearest number there is. */
export function powerOfTen(exponent: number): number {
  return powersOfTen[exponent + 128];
}
