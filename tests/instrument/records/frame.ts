import { recordChecksum } from '../checksums';

/** Options of every record, in addition to its own values. */
export interface FrameOptions {
  /** Instrument family: 0x20 for the Talvane's own records, 0x16 for records of its Doppler unit. */
  family?: number;
  /** Size of the record header. The long header allows more than 65,535 bytes of data. */
  headerSize?: 10 | 12;
}

export interface Vector {
  x: number;
  y: number;
  z: number;
}

/** Stored instead of a 16-bit sample that has no value. */
const NO_SAMPLE = -32768;

const TALVANE_FAMILY = 0x20;

/** Adds a record header with correct checksums to the data. */
export function frameRecord(id: number, data: Uint8Array, options: FrameOptions = {}): Uint8Array {
  const writer = new RecordWriter(data.length, options);
  writer.data.set(data);
  return writer.finish(id);
}

/** Returns a copy with a wrong data checksum. Its header is correct. */
export function withWrongDataChecksum(record: Uint8Array): Uint8Array {
  const copy = record.slice();
  copy[copy.length - 1]! ^= 0xff;
  return copy;
}

/** Returns a copy with a wrong header checksum. */
export function withWrongHeaderChecksum(record: Uint8Array): Uint8Array {
  const copy = record.slice();
  copy[record[1]! - 1]! ^= 0xff;
  return copy;
}

/** Offset of the serial number in the data, by record id. Other records contain no serial number. */
const SERIAL_NUMBER_OFFSETS: Readonly<Record<number, number>> = {
  32: 4, // spectrum
  170: 16, // altimeter
  180: 16, // bottom track
  190: 16, // water track
  192: 16, // current profile
  193: 16, // ADCP
  210: 16, // AHRS
  220: 16, // INS
};

export const hasSerialNumber = (record: Uint8Array): boolean => record[2]! in SERIAL_NUMBER_OFFSETS;

/**
 * Returns a copy with a different serial number and correct checksums, like a damaged record that matches its
 * checksums by chance.
 */
export function withSerialNumber(record: Uint8Array, serialNumber: number): Uint8Array {
  const copy = record.slice();
  const headerSize = copy[1]!;
  const view = new DataView(copy.buffer);
  view.setUint32(headerSize + SERIAL_NUMBER_OFFSETS[copy[2]!]!, serialNumber, true);
  view.setUint16(headerSize - 4, recordChecksum(copy, headerSize), true);
  view.setUint16(headerSize - 2, recordChecksum(copy, 0, headerSize - 2), true);
  return copy;
}

/**
 * Changes the time of a record to a later one, in place. Not for spectrum and text records, which don't store
 * the time at this position.
 */
export function postpone(record: Uint8Array, seconds: number): void {
  const headerSize = record[1]!;
  const view = new DataView(record.buffer, record.byteOffset);
  const time = view.getUint32(headerSize + 4, true);
  const later = time + seconds;
  // Both checksums are sums of words, so each of them changes by as much as its words.
  const growth = (later & 0xffff) + (later >>> 16) - (time & 0xffff) - (time >>> 16);
  view.setUint32(headerSize + 4, later, true);
  const [dataSum, headerSum] = [view.getUint16(headerSize - 4, true), view.getUint16(headerSize - 2, true)];
  const newDataSum = (dataSum + growth) & 0xffff;
  view.setUint16(headerSize - 4, newDataSum, true);
  view.setUint16(headerSize - 2, (headerSum + newDataSum - dataSum) & 0xffff, true);
}

/** Writes the data of a record. Offsets count from the end of the record header. */
export class RecordWriter {
  readonly data: Uint8Array;
  private readonly bytes: Uint8Array;
  private readonly view: DataView;
  private readonly headerSize: number;

  constructor(
    length: number,
    private readonly options: FrameOptions,
  ) {
    this.headerSize = options.headerSize ?? (length > 0xffff ? 12 : 10);
    this.bytes = new Uint8Array(this.headerSize + length);
    this.data = this.bytes.subarray(this.headerSize);
    this.view = new DataView(this.bytes.buffer, this.headerSize);
  }

  /** Writes the header, with its two checksums last, and returns the whole record. */
  finish(id: number): Uint8Array {
    const { bytes, data, headerSize } = this;
    const header = new DataView(bytes.buffer, 0, headerSize);
    bytes[0] = 0xa5;
    bytes[1] = headerSize;
    bytes[2] = id;
    bytes[3] = this.options.family ?? TALVANE_FAMILY;
    if (headerSize === 12) header.setUint32(4, data.length, true);
    else header.setUint16(4, data.length, true);
    header.setUint16(headerSize - 4, recordChecksum(data), true);
    header.setUint16(headerSize - 2, recordChecksum(bytes, 0, headerSize - 2), true);
    return bytes;
  }

  u8(at: number, value: number): void {
    this.view.setUint8(at, value);
  }

  i8(at: number, value: number): void {
    this.view.setInt8(at, value);
  }

  u16(at: number, value: number): void {
    this.view.setUint16(at, Math.round(value), true);
  }

  i16(at: number, value: number): void {
    this.view.setInt16(at, Math.round(value), true);
  }

  u32(at: number, value: number): void {
    this.view.setUint32(at, Math.round(value), true);
  }

  float(at: number, ...values: readonly number[]): void {
    for (let index = 0; index < values.length; index++)
      this.view.setFloat32(at + 4 * index, values[index]!, true);
  }

  double(at: number, value: number): void {
    this.view.setFloat64(at, value, true);
  }

  vector(at: number, { x, y, z }: Vector): void {
    this.float(at, x, y, z);
  }

  /** Writes 16-bit samples in the given unit. A sample that is not finite is stored as "no value". */
  samples(at: number, values: readonly number[], unit: number): void {
    values.forEach((value, index) =>
      this.view.setInt16(at + 2 * index, Number.isFinite(value) ? Math.round(value / unit) : NO_SAMPLE, true),
    );
  }

  /** Sets the bit of each flag that is true. `bits` contains the number of each flag's bit. */
  flags<Name extends string>(
    at: number,
    bits: Readonly<Record<Name, number>>,
    set: Partial<Record<Name, boolean>>,
  ): void {
    for (const name in set) {
      if (set[name]) this.data[at + (bits[name] >> 3)]! |= 1 << (bits[name] & 7);
    }
  }
}
