/** Importance of an export column: an export contains the columns with its own level or a higher one. */
export const ExportLevel = { hide: -1, all: 0, basic: 1 } as const;
export type ExportLevel = (typeof ExportLevel)[keyof typeof ExportLevel];

/** Shape of an exported value. */
export type ExportColumnType =
  'Num' | 'Bit' | 'Text' | 'NumArray' | 'Matrix' | 'ObjectArray' | 'ObjectMatrix' | 'RawBytes';

export interface ExportColumn {
  /** Each value is a pair: the real and the imaginary part. */
  complex: boolean;
  level: ExportLevel;
  /** Columns are sorted by this number in ascending order, and with equal numbers by their position in the map. */
  order: number;
  name: string;
  /** Path from the record object to the value, separated by dots. */
  path: string;
  type: ExportColumnType;
  description: string[];
  unit?: string;
  /** Number of decimals in text exports, for numbers that are not integers. */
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

/** Groups of a record are nested schemas. */
export interface StorageSchema {
  [member: string]: StorageSchemaEntry | StorageSchema;
}

/** The fields of a record header, as they are stored. */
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

/** One complete record of a live stream. */
export interface RecordFrame {
  /** Key of the record's class in its family's map, or "Unknown". */
  className: string;
  classId: number;
  /** Header and data, owned by the frame. */
  data: Uint8Array;
}

/** The members of all record objects. */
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

/** A class that reads the records with certain ids. */
export interface RecordClass<T extends RecordObject = RecordObject> {
  /** If the caller hands over the bytes (`isOwned`), they are not copied and must not be changed afterwards. */
  new (bytes: Uint8Array, isOwned?: boolean): T;
  readonly validIds: readonly number[];
  /** The only layout version that the class reads; undefined if it reads all versions. */
  readonly version?: number;
  /** The only data length that the class reads; undefined if it reads all lengths. */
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

/** Record classes by name. The order of the keys decides between classes with the same id. */
export type RecordClassMap = Readonly<Record<string, RecordClass>>;

export type ConfigValue = number | string;
export type ConfigEntry = Record<string, ConfigValue>;

/** The instrument's configuration text: the fields of each command, by the command's name. */
export interface SensorConfigTree {
  ID: ConfigEntry;
  GETCLOCKSTR: ConfigEntry;
  [command: string]: ConfigEntry | ConfigEntry[];
}
