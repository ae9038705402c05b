/** Detail of an export column: an export at a level takes the columns of that level or higher. */
export const ExportLevel = { hide: -1, all: 0, basic: 1 } as const;
export type ExportLevel = (typeof ExportLevel)[keyof typeof ExportLevel];

/** Shape of an exported value. */
export type ExportColumnType =
  'Num' | 'Bit' | 'Text' | 'NumArray' | 'Matrix' | 'ObjectArray' | 'ObjectMatrix' | 'RawBytes';

export interface ExportColumn {
  /** The values are pairs of a real and an imaginary part. */
  complex: boolean;
  level: ExportLevel;
  /** Lower comes first; columns of equal order keep their place in the map. */
  order: number;
  name: string;
  /** Dot-separated way from the record object to the value. */
  path: string;
  type: ExportColumnType;
  description: string[];
  unit?: string;
  /** Decimals of numbers that are not whole, in text exports. */
  precision?: number;
}

export type ExportConfig = Readonly<Record<string, ExportColumn>>;

type StorageDataType = 'uint8' | 'uint16' | 'float32' | 'float64' | 'bool';

export interface StorageSchemaEntry {
  data_type: StorageDataType;
  shape: number[];
  chunk_shape: number[];
  attributes: {
    /** One name per length of `shape`. */
    dimensions: string[];
    level: ExportLevel;
    unit?: string;
    enum?: string[];
    beamLabels?: string[];
    exportName?: string;
    complex?: boolean;
    /** Start, step and count of the last dimension. */
    lastDimStartStepCount?: [number, number, number];
    _objectArrayKeys?: string[];
    _objectMatrixKeys?: string[];
  };
}

/** Groups of a record are maps within the map. */
export interface StorageSchema {
  [member: string]: StorageSchemaEntry | StorageSchema;
}

/** The fields of a record header, as they stand in the bytes. */
export interface RecordHeaderInfo {
  sync_byte: number;
  header_size: number;
  id: number;
  family: number;
  data_size: number;
  data_checksum: number;
  header_checksum: number;
  /** The first data byte. */
  version: number;
}

/** One whole record of a live stream. */
export interface RecordFrame {
  /** Key of the record's class in its family's map, or "Unknown". */
  className: string;
  classId: number;
  /** Header and data, owned by the frame. */
  data: Uint8Array;
}

/** What every record object offers, whatever its class. */
export interface RecordObject {
  readonly isValid: boolean;
  readonly id: number;
  readonly className: string;
  readonly label: string;
  readonly rawHeader: Uint8Array;
  readonly rawData: Uint8Array;
  readonly size: number;
  readonly checkSumOk: boolean;
  readonly isValidHeader: boolean;
  /** A snapshot of the record's members as plain values. */
  toObject(): object;
}

/** A class that reads the records of some ids. */
export interface RecordClass<T extends RecordObject = RecordObject> {
  /** Bytes that the caller gives away (`isOwned`) are not copied. */
  new (bytes: Uint8Array, isOwned?: boolean): T;
  readonly validIds: readonly number[];
  /** The one layout version that the class reads; absent when it reads them all. */
  readonly version?: number;
  /** The one data length that the class reads; absent when it reads them all. */
  readonly validDataSize?: number;
  /** The fixed length of the record, for classes with a 4-byte header. */
  readonly validStructSize?: number;
  readonly isAbstract: boolean;
  readonly className: string;
  readonly idLabels: Readonly<Record<number, string>>;
  readonly exportConfig: ExportConfig;
  validateHeader(bytes: Uint8Array): boolean;
  getHeaderSize(bytes: Uint8Array): number;
  getDataSize(bytes: Uint8Array): number;
}

/** Class name to class; the order of the keys decides between classes of one id. */
export type RecordClassMap = Readonly<Record<string, RecordClass>>;

export type ConfigValue = number | string;
export type ConfigEntry = Record<string, ConfigValue>;

/** The instrument's configuration text: command name to its fields. */
export interface SensorConfigTree {
  ID: ConfigEntry;
  GETCLOCKSTR: ConfigEntry;
  [command: string]: ConfigEntry | ConfigEntry[];
}
