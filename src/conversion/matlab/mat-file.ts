import { LittleEndianWriter } from '../little-endian-writer';
import type { OutputStream } from '../messages';
import type { MatType, NumberArray } from './mat-types';

type Output = Pick<OutputStream, 'write'>;

/** One array. Its values are created when they are written, so that at most one array is in memory twice. */
export interface MatArray {
  readonly type: MatType;
  readonly rows: number;
  readonly columns: number;
  /** Return the values, column by column, and for complex numbers also the imaginary parts. */
  readonly parts: readonly (() => NumberArray)[];
}

/** A struct with named arrays. */
export interface MatVariable {
  readonly name: string;
  readonly fields: readonly { readonly name: string; readonly array: MatArray }[];
}

const miINT8 = 1;
const miINT32 = 5;
const miUINT32 = 6;
const miMATRIX = 14;
const mxSTRUCT_CLASS = 2;
const complexFlag = 8;
const tagBytes = 8;
const fieldNameBytes = 64;
const program = 'Korvel Talvane';
const encoder = new TextEncoder();

/**
 * Writes an uncompressed MAT-file of level 5. Fails before writing anything if a variable is too large for the format.
 */
export async function writeMatFile(output: Output, variables: readonly MatVariable[]): Promise<void> {
  const headers = variables.map(structHeader);
  await output.write(fileHeader(new Date()));
  for (const [index, { fields }] of variables.entries()) {
    await output.write(headers[index]);
    for (const { array } of fields) {
      await output.write(arrayHeader(array));
      for (const part of array.parts) await writeValues(output, array.type, part());
    }
  }
}

function fileHeader(time: Date): Uint8Array<ArrayBuffer> {
  const text = `MATLAB 5.0 MAT-file, written by ${program}, ${time.toISOString()}`;
  const header = new Uint8Array(128);
  encoder.encodeInto(text, header.subarray(0, 116));
  header.set([0, 1, 0x49, 0x4d], 124);
  return header;
}

/** The beginning of a struct, including the names of its fields. The arrays of the fields follow. */
function structHeader({ name, fields }: MatVariable): Uint8Array<ArrayBuffer> {
  const nameBytes = encoder.encode(name);
  const names = new Uint8Array(fieldNameBytes * fields.length);
  fields.forEach((field, index) => {
    // The last byte stays 0.
    encoder.encodeInto(field.name, names.subarray(index * fieldNameBytes, (index + 1) * fieldNameBytes - 1));
  });
  const inner = arrayStart(mxSTRUCT_CLASS, 0, 1, 1);
  if (nameBytes.length <= 4) inner.u16(miINT8, nameBytes.length);
  else inner.u32(miINT8, nameBytes.length);
  inner.raw(nameBytes).pad(8).u16(miINT32, 4).u32(fieldNameBytes).u32(miINT8, names.length).raw(names);
  const header = inner.finish();
  const size = fields.reduce((sum, { array }) => sum + tagBytes + arraySize(array), header.length);
  return withTag(header, size, name);
}

/** The beginning of an array, up to its values. */
function arrayHeader(array: MatArray): Uint8Array<ArrayBuffer> {
  const { type, rows, columns, parts } = array;
  const header = arrayStart(type.arrayClass, parts.length > 1 ? complexFlag : 0, rows, columns);
  return withTag(header.u32(miINT8, 0).finish(), arraySize(array));
}

function arrayStart(arrayClass: number, flags: number, rows: number, columns: number): LittleEndianWriter {
  return new LittleEndianWriter()
    .u32(miUINT32, 8)
    .u8(arrayClass, flags, 0, 0)
    .u32(0)
    .u32(miINT32, 8, rows, columns);
}

function withTag(header: Uint8Array, size: number, name = ''): Uint8Array<ArrayBuffer> {
  if (size > 0xffffffff) {
    throw new RangeError(
      `"${name}" is too large for a MAT-file: it needs ${(size / 1e9).toFixed(1)} GB, and the limit is 4.3 GB`,
    );
  }
  return new LittleEndianWriter().u32(miMATRIX, size).raw(header).finish();
}

/** Flags, dimensions and the empty name take 40 bytes. */
function arraySize({ type, rows, columns, parts }: MatArray): number {
  const bytes = rows * columns * type.create(0).BYTES_PER_ELEMENT;
  return 40 + parts.length * (tagBytes + (bytes <= 4 ? 0 : bytes + paddingAfter(bytes)));
}

function paddingAfter(bytes: number): number {
  return (8 - (bytes % 8)) % 8;
}

/** Up to four bytes of values are stored inside their tag. */
async function writeValues(output: Output, { dataType }: MatType, values: NumberArray): Promise<void> {
  const bytes = new Uint8Array(values.buffer);
  if (bytes.length <= 4) {
    await output.write(new LittleEndianWriter().u16(dataType, bytes.length).raw(bytes).pad(8).finish());
    return;
  }
  await output.write(new LittleEndianWriter().u32(dataType, bytes.length).finish());
  await output.write(bytes);
  if (bytes.length % 8 > 0) await output.write(new Uint8Array(paddingAfter(bytes.length)));
}
