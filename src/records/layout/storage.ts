/*
 * Describes how the members of a record are to be stored as arrays with one entry per record.
 * `storageSchema` walks the fields, calls itself for blocks, and hands each remaining member that
 * `isStored` accepts to `storageEntry`. That function starts from the column's explicit storage
 * settings and derives what they leave open from the member's value in one sample record. The
 * sample therefore has to be representative: its array lengths and value types become those of the
 * whole column.
 */
import { ExportLevel, type StorageSchema, type StorageSchemaEntry } from '../types';
import { rowsOf, type Column, type Fields, type StorageExtras } from './field';
import type { Coded } from './numbers';

/**
 * `rows` and `chunkRows` are the lengths of the "time" dimension in `shape` and `chunk_shape`.
 */
interface StorageContext {
  readonly record: object;
  readonly rows: number;
  readonly chunkRows: number;
}

/**
 * Describes each member that has a column as an array with one entry per record. The other dimensions are taken from this
 * record.
 */
export function storageSchema(
  fields: Fields,
  source: object,
  context: StorageContext,
  shared: Column = {},
): StorageSchema {
  const schema: StorageSchema = {};
  for (const [name, field] of rowsOf(fields)) {
    const value = source[name as keyof typeof source] as unknown;
    // A block's details pass down to its members, and a member's own details win. `storage: false`
    // on a block thus leaves out all members that don't set `storage` themselves.
    const column = { ...shared, ...field.column };
    if (field.members) {
      // A block that this record doesn't have has no members to describe.
      const group = storageSchema(field.members, value ?? {}, context, column);
      if (Object.keys(group).length > 0) schema[name] = group;
    } else if (isStored(value, column)) {
      schema[name] = storageEntry(value, column, context);
    }
  }
  return schema;
}

/** Texts, raw bytes and members that this record does not have are not stored. */
function isStored(value: unknown, { description, storage, type }: Column): boolean {
  if (description === undefined || storage === false || type === 'Text' || type === 'RawBytes') return false;
  // An empty array would give a dimension of length 0 and no element to take the data type from.
  return Array.isArray(value) ? value.length > 0 : value !== undefined;
}

function storageEntry(
  value: unknown,
  column: Column,
  { record, rows, chunkRows }: StorageContext,
): StorageSchemaEntry {
  const { storage = {}, level = 'all', name, unit } = column;
  const extras: StorageExtras =
    typeof storage === 'function' ? storage(record as never) : (storage as StorageExtras);
  const lengths = extras.lengths ?? lengthsOf(value);
  // The number of lengths selects the dimensions. A value of 4 beams with 20 cells has the lengths
  // [4, 20], so 1000 rows give the shape [4, 1000, 20]. Deeper values need explicit `dimensions`.
  // `lengths` is taken out here only to keep it from ending up among the attributes.
  const {
    data_type = dataTypeOf(value),
    chunkLengths = lengths,
    dimensions = [['time'], ['time', 'cell'], ['beam', 'time', 'cell']][lengths.length],
    lengths: _lengths,
    ...attributes
  } = extras;
  return {
    data_type,
    shape: shapeOf(dimensions, rows, lengths),
    chunk_shape: shapeOf(dimensions, chunkRows, chunkLengths),
    attributes: {
      dimensions,
      level: ExportLevel[level],
      ...(unit !== undefined && { unit }),
      ...(name !== undefined && { exportName: name }),
      ...('texts' in column && { enum: textsIn(column as Coded) }),
      ...objectKeys(value),
      ...attributes,
    },
  };
}

/**
 * Follows only the first element at each level, so nested arrays must be rectangular: [[1, 2], [3,
 * 4], [5, 6]] gives [3, 2].
 */
function lengthsOf(value: unknown): number[] {
  return Array.isArray(value) ? [value.length, ...lengthsOf(value[0])] : [];
}

function shapeOf(dimensions: readonly string[], rows: number, lengths: readonly number[]): number[] {
  // `shift` empties the array, and by default the same `lengths` serve for both the shape and the
  // chunk shape, so it works on a copy.
  const rest = [...lengths];
  return dimensions.map((dimension) => (dimension === 'time' ? rows : rest.shift()!));
}

function dataTypeOf(value: unknown): StorageSchemaEntry['data_type'] {
  if (Array.isArray(value)) return dataTypeOf(value[0]);
  if (value instanceof Date) return 'float64';
  // An object is stored with the type of its first property, so its properties should share one
  // type.
  if (typeof value === 'object' && value !== null) return dataTypeOf(Object.values(value)[0]);
  return typeof value === 'boolean' ? 'bool' : typeof value === 'string' ? 'uint8' : 'float32';
}

function textsIn({ texts, otherText = 'Unknown', refusal }: Coded): string[] {
  if (typeof texts === 'function') return [];
  // With a refusal, reading any other number throws, so no text for other numbers can occur.
  const others = refusal === undefined && typeof otherText === 'string' ? [otherText] : [];
  return [...new Set([...Object.values(texts), ...others])];
}

function objectKeys(value: unknown): StorageExtras {
  const depth = lengthsOf(value).length;
  // Flattens all levels but the last, so that the first entry is an innermost element, whose keys
  // name the stored values.
  const element = Array.isArray(value) ? (value.flat(depth - 1)[0] as unknown) : undefined;
  if (typeof element !== 'object' || element === null) return {};
  return { [depth === 1 ? '_objectArrayKeys' : '_objectMatrixKeys']: Object.keys(element) };
}
