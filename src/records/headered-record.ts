import { calcCheckSum } from './checksum';
import { DataRecord } from './data-record';
import type { Values } from './layout/member-group';
import type { StorageSchema, StorageSchemaEntry } from './types';

const syncByte = 0xa5;
const maxHeaderSize = 12;

/** A record with the common header of 10 or 12 bytes. */
export abstract class HeaderedRecord extends DataRecord {
  static readonly validIds: readonly number[] = [];
  static override readonly template: Values = {
    ...DataRecord.template,
    headerSize: undefined,
    id: undefined,
    family: undefined,
    dataSize: undefined,
  };

  static getHeaderSize(bytes: Uint8Array): number {
    return bytes[1];
  }

  /** Only the raw echosounder records (35, 36) use the wide size field of the long header. */
  static getDataSize(bytes: Uint8Array): number {
    const size = bytes[4] | (bytes[5] << 8);
    const isWide = bytes[1] === 12 && (bytes[2] === 35 || bytes[2] === 36);
    return isWide ? (size | (bytes[6] << 16) | (bytes[7] << 24)) >>> 0 : size;
  }

  /** Whether the bytes begin with a sound header of one of the class's ids. */
  static validateHeader(bytes: Uint8Array): boolean {
    return hasSoundHeader(bytes) && this.validIds.includes(bytes[2]);
  }

  declare readonly headerCheckSumCalculated: number;
  declare readonly dataCheckSumCalculated: number;

  constructor(bytes: Uint8Array, isOwned?: boolean) {
    super(bytes, bytes[1], 0, isOwned);
    this.headerCheckSumCalculated = calcHeaderCheckSum(this._bytes);
    this.dataCheckSumCalculated = calcDataCheckSum(this._bytes);
  }

  // If the header is too short for its checksums, these are NaN, which never equals a calculated checksum.
  get headerCheckSum(): number {
    return wordAt(this._bytes, this.headerSize - 2);
  }

  get dataCheckSum(): number {
    return wordAt(this._bytes, this.headerSize - 4);
  }

  get headerSize(): number {
    return HeaderedRecord.getHeaderSize(this._bytes);
  }

  get dataSize(): number {
    return HeaderedRecord.getDataSize(this._bytes);
  }

  override get id(): number {
    return this._bytes[2];
  }

  /** The instrument's family. No class checks it. */
  get family(): number {
    return this._bytes[3];
  }

  get headerCheckSumOk(): boolean {
    return this.headerCheckSum === this.headerCheckSumCalculated;
  }

  get dataCheckSumOk(): boolean {
    return this.dataCheckSum === this.dataCheckSumCalculated;
  }

  get checkSumOk(): boolean {
    return this.headerCheckSumOk && this.dataCheckSumOk;
  }

  override toStorageSchema(rows = 1000, chunkRows = 1000): StorageSchema {
    const entry = (data_type: StorageSchemaEntry['data_type']): StorageSchemaEntry => ({
      data_type,
      shape: [rows],
      chunk_shape: [chunkRows],
      attributes: { dimensions: ['time'], level: 0 },
    });
    return {
      headerSize: entry('uint8'),
      id: entry('uint8'),
      family: entry('uint8'),
      dataSize: entry('uint16'),
    };
  }
}

export function calcHeaderCheckSum(record: Uint8Array): number {
  return calcCheckSum(record, 0, record[1] - 2);
}

export function calcDataCheckSum(record: Uint8Array): number {
  return calcCheckSum(record, Math.min(record[1], record.length), record.length);
}

/** Checks the sync byte, the header's length (at most 12 bytes, all present) and its checksum, but not the id. */
export function hasSoundHeader(bytes: Uint8Array): boolean {
  const headerSize = bytes[1];
  return (
    bytes[0] === syncByte &&
    headerSize <= maxHeaderSize &&
    headerSize <= bytes.length &&
    wordAt(bytes, headerSize - 2) === calcCheckSum(bytes, 0, headerSize - 2)
  );
}

function wordAt(bytes: Uint8Array, at: number): number {
  return bytes[at] + 256 * bytes[at + 1];
}
