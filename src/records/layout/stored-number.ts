import { failBeyondEnd, type RecordPlace } from './record-place';

export const bytesOf = { u8: 1, i8: 1, u16: 2, i16: 2, u32: 4, i32: 4, f32: 4, f64: 8 } as const;
export type StoredType = keyof typeof bytesOf;

/** Where a number is stored in its table, and how it is converted to the member's value. */
export interface StoredNumber {
  readonly type: StoredType;
  readonly offset: number;
  readonly end: number;
  /** Undefined if the value is the stored number itself. */
  readonly scaling: Scaling | undefined;
}

export interface Scaling {
  readonly way: 'times' | 'divide' | 'convert';
  readonly factor: number | ((record: never) => number);
  readonly convert: (stored: number) => number;
  /** The stored number that means "no value"; NaN if there is none. */
  readonly missing: number;
}

export function readStoredNumber(place: RecordPlace<never>, at: number, stored: StoredNumber): number {
  const { type, offset, end, scaling } = stored;
  if (at + end > place.end) failBeyondEnd(place, at + end);
  const value = numberAt(place.view, at + offset, type);
  return scaling ? valueOf(value, scaling, factorIn(scaling, place)) : value;
}

/** Reads consecutive numbers. The caller must have checked that the record contains all of them. */
export function readNumbers(
  place: RecordPlace<never>,
  at: number,
  { type, offset, scaling }: StoredNumber,
  count: number,
): number[] {
  const { view } = place;
  const factor = scaling ? factorIn(scaling, place) : 1;
  const bytes = bytesOf[type];
  const values = new Array<number>(count);
  for (let index = 0, next = at + offset; index < count; index++, next += bytes) {
    const value = numberAt(view, next, type);
    values[index] = scaling ? valueOf(value, scaling, factor) : value;
  }
  return values;
}

// One function with a switch is faster than a function for each type, because the JavaScript engine can inline it.
function numberAt(view: DataView, at: number, type: StoredType): number {
  switch (type) {
    case 'f32':
      return view.getFloat32(at, true);
    case 'i16':
      return view.getInt16(at, true);
    case 'u8':
      return view.getUint8(at);
    case 'u16':
      return view.getUint16(at, true);
    case 'u32':
      return view.getUint32(at, true);
    case 'i32':
      return view.getInt32(at, true);
    case 'f64':
      return view.getFloat64(at, true);
    case 'i8':
      return view.getInt8(at);
  }
}

function factorIn({ factor }: Scaling, { record }: RecordPlace<never>): number {
  return typeof factor === 'function' ? factor(record) : factor;
}

function valueOf(stored: number, { way, convert, missing }: Scaling, factor: number): number {
  if (stored === missing) return -Infinity;
  if (way === 'times') return stored * factor;
  return way === 'divide' ? stored / factor : convert(stored);
}
