import { calcCheckSum } from './checksum';
import { copyBytes } from './copy-bytes';
import { flattenGetters, type Values } from './layout/member-group';
import { RecordPlace } from './layout/record-place';
import type { ExportConfig, RecordClass, RecordObject, StorageSchema } from './types';

/**
 * The base of all record classes: it owns a copy of the record's bytes, divided into header and data. Members are
 * decoded when they are read, not when the object is created.
 */
export abstract class DataRecord implements Omit<RecordObject, 'toObject'> {
  static readonly isAbstract: boolean = true;
  static readonly exportConfig: ExportConfig = {};
  static readonly calcCheckSum = calcCheckSum;
  static readonly flattenGetters = flattenGetters;
  /** The members that `toObject` returns, in this order. */
  static readonly template: Values = { isValid: undefined, checkSumOk: undefined };

  // Only declared: real class fields would double the time to create a record.
  declare protected readonly _bytes: Uint8Array;
  declare private readonly _dataStart: number;
  declare private readonly _dataEnd: number;
  declare private _ownPlace: RecordPlace<never> | undefined;

  /**
   * Accepts any bytes, even damaged ones. The last `trailerSize` bytes don't belong to the data. If the caller hands
   * over the bytes (`isOwned`), they are not copied and must not be changed afterwards.
   */
  constructor(bytes: Uint8Array, headerSize: number, trailerSize = 0, isOwned = false) {
    this._bytes = isOwned ? bytes : copyBytes(bytes);
    this._dataStart = Math.min(headerSize, bytes.length);
    this._dataEnd = Math.max(this._dataStart, bytes.length - trailerSize);
    this._ownPlace = undefined;
  }

  abstract get headerSize(): number;
  abstract get dataSize(): number;
  abstract get checkSumOk(): boolean;

  get isValid(): boolean {
    return this._class.validateHeader(this._bytes) && this.size === this._bytes.length && this.checkSumOk;
  }

  get id(): number {
    return this._bytes[1];
  }

  get isValidHeader(): boolean {
    return this._class.validateHeader(this.rawHeader);
  }

  get className(): string {
    return this._class.className;
  }

  get label(): string {
    return this._class.idLabels[this.id] ?? this.className;
  }

  get rawHeader(): Uint8Array {
    return this._bytes.subarray(0, this._dataStart);
  }

  get rawData(): Uint8Array {
    return this._bytes.subarray(this._dataStart, this._dataEnd);
  }

  get size(): number {
    return this.dataSize + this.headerSize;
  }

  /** The place from which the rows of the record's table are read. */
  get _place(): RecordPlace<never> {
    return (this._ownPlace ??= new RecordPlace(this as never, this._bytes, this._dataStart, this._dataEnd));
  }

  toStorageSchema(_rows = 1000, _chunkRows = 1000): StorageSchema {
    return {};
  }

  protected get _class(): RecordClass {
    return this.constructor as unknown as RecordClass;
  }
}
