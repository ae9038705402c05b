import { calcCheckSum } from '../../checksum';
import { DataRecord } from '../../data-record';

const syncByte = 0xa5;
const headerSize = 4;
const checkSumSize = 2;

/**
 * The record format of the older instruments: sync byte, id, size in words, data, and a checksum of all preceding
 * bytes. Such records are never read from data files.
 */
export abstract class ClassicRecord extends DataRecord {
  static readonly validIds: readonly number[] = [];
  static readonly validStructSize: number | undefined = undefined;

  static validateHeader(bytes: Uint8Array): boolean {
    const { validIds, validStructSize = bytes.length } = this;
    return (
      bytes[0] === syncByte &&
      (validIds.length === 0 || validIds.includes(bytes[1])) &&
      bytes.length === validStructSize
    );
  }

  static getHeaderSize(): number {
    return headerSize;
  }

  /** Includes the checksum, so it is greater than the length of `rawData`. */
  static getDataSize(header: Uint8Array): number {
    return 2 * (header[2] + 256 * header[3]) - headerSize;
  }

  constructor(bytes: Uint8Array, isOwned?: boolean) {
    super(bytes, headerSize, checkSumSize, isOwned);
  }

  get headerSize(): number {
    return headerSize;
  }

  get dataSize(): number {
    return ClassicRecord.getDataSize(this._bytes);
  }

  get calculatedCheckSum(): number {
    return calcCheckSum(this._bytes, 0, this._bytes.length - checkSumSize);
  }

  get checkSumOk(): boolean {
    const [low, high] = this._bytes.subarray(-checkSumSize);
    return low + 256 * high === this.calculatedCheckSum;
  }
}
