import { isDeepStrictEqual } from 'node:util';
import { columnReader, placeFor, type RecordClass, type RecordObject } from '../../src/records';
import { frameRecord } from '../instrument/records';

/**
 * Truncates the data of a record at every length and reads its columns from a buffer with other bytes around it.
 * Returns the columns whose values differ from the members of a record object, which is created from the record's bytes
 * alone.
 */
export function wrongColumns(recordClass: RecordClass, id: number, data: Uint8Array): string[] {
  const place = placeFor(recordClass);
  const columns = Object.values(recordClass.exportConfig).map(({ path }) => ({
    path,
    reader: columnReader(recordClass, path),
  }));
  const wrong = new Set<string>();
  for (let length = data.length; length >= 0; length--) {
    const record = frameRecord(id, data.subarray(0, length));
    const surroundings = new Uint8Array(record.length + 2000).fill(0xee);
    surroundings.set(record, 1000);
    place.moveTo(surroundings, 1000, 1000 + record.length);
    const recordObject = new recordClass(record);
    for (const { path, reader } of columns) {
      const member = outcomeOf(() => memberAt(recordObject, path));
      const column = outcomeOf(() => reader.read(place));
      if (!isDeepStrictEqual(column, member)) wrong.add(`${path} with ${length} bytes`);
    }
  }
  return [...wrong];
}

export function memberAt(record: RecordObject, path: string): unknown {
  let value: unknown = record;
  for (const name of path.split('.')) value = (value as Record<string, unknown> | undefined)?.[name];
  return value;
}

/** The value as a column returns it, or the name of the error. */
function outcomeOf(read: () => unknown): unknown {
  try {
    const value = read();
    if (value instanceof Date) return value.getTime();
    return Array.isArray(value) && value.length === 0 ? undefined : value;
  } catch (error) {
    if (error instanceof RangeError) return 'RangeError';
    return undefined; // an unknown code makes reading the member fail, but its column is empty
  }
}
