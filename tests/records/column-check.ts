import { isDeepStrictEqual } from 'node:util';
import { columnReader, placeFor, type RecordClass, type RecordObject } from '../../src/records';
import { frameRecord } from '../instrument/records';

/**
 * Cuts the data of a record at every length and puts each piece between foreign bytes. Gives the columns that read
 * something else there than the members of the record's own object, which has no bytes but the record's.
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
    const own = new recordClass(record);
    for (const { path, reader } of columns) {
      const member = outcomeOf(() => memberAt(own, path));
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

/** A value as columns give it, or the name of the failure. */
function outcomeOf(read: () => unknown): unknown {
  try {
    const value = read();
    if (value instanceof Date) return value.getTime();
    return Array.isArray(value) && value.length === 0 ? undefined : value;
  } catch (error) {
    if (error instanceof RangeError) return 'RangeError';
    return undefined; // a refused code leaves its column empty
  }
}
