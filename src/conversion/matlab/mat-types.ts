/** How a MAT-file stores the values of an array, and which class the array has in MATLAB. */
export interface MatType {
  /**
   * Code of the stored elements. It is separate from the class because text has two storage forms,
   * 16 and 17, that share class 4.
   */
  readonly dataType: number;
  readonly arrayClass: number;
  readonly create: (length: number) => NumberArray;
}

export type NumberArray =
  | Int8Array<ArrayBuffer>
  | Uint8Array<ArrayBuffer>
  | Int16Array<ArrayBuffer>
  | Uint16Array<ArrayBuffer>
  | Int32Array<ArrayBuffer>
  | Uint32Array<ArrayBuffer>
  | Float32Array<ArrayBuffer>
  | Float64Array<ArrayBuffer>;

/**
 * Entries can create the same kind of array and still differ in the file: `uint8` and `utf8` both
 * use a Uint8Array, and only their two codes tell numbers from text.
 */
export const matTypes = {
  int8: { dataType: 1, arrayClass: 8, create: (length) => new Int8Array(length) },
  uint8: { dataType: 2, arrayClass: 9, create: (length) => new Uint8Array(length) },
  int16: { dataType: 3, arrayClass: 10, create: (length) => new Int16Array(length) },
  uint16: { dataType: 4, arrayClass: 11, create: (length) => new Uint16Array(length) },
  int32: { dataType: 5, arrayClass: 12, create: (length) => new Int32Array(length) },
  uint32: { dataType: 6, arrayClass: 13, create: (length) => new Uint32Array(length) },
  single: { dataType: 7, arrayClass: 7, create: (length) => new Float32Array(length) },
  double: { dataType: 9, arrayClass: 6, create: (length) => new Float64Array(length) },
  utf8: { dataType: 16, arrayClass: 4, create: (length) => new Uint8Array(length) },
  utf16: { dataType: 17, arrayClass: 4, create: (length) => new Uint16Array(length) },
} as const satisfies Record<string, MatType>;

const { int8, uint8, int16, uint16, int32, uint32, double } = matTypes;

/**
 * The order matters, because the search takes the first range that fits: narrow types come before
 * wide ones, and signed before unsigned of the same width. So 0 to 100 gives int8, 0 to 200 gives
 * uint8, and -1 to 200 needs int16.
 */
const wholeTypes: readonly [type: MatType, lowest: number, highest: number][] = [
  [int8, -128, 127],
  [uint8, 0, 255],
  [int16, -32768, 32767],
  [uint16, 0, 65535],
  [int32, -(2 ** 31), 2 ** 31 - 1],
  [uint32, 0, 2 ** 32 - 1],
];

/** The smallest type for whole numbers of this range. */
export function wholeTypeFor(lowest: number, highest: number): MatType {
  // Both ends must fit the same range. Whole numbers beyond 32 bits, such as 2 ** 32, fit none and
  // become double.
  return wholeTypes.find(([, from, to]) => lowest >= from && highest <= to)?.[0] ?? double;
}
