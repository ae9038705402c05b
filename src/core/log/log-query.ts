import type { LogDatabase } from './log-database';
import type { LogCriteria, LogFilter, LogPageRequest, LogRecord } from './types';

/** The filters that have an index. With any other filter, every record since `fromDate` is checked. */
const filterIndexes = [
  { name: 'by-level-code', fields: ['level', 'code'] },
  { name: 'by-level', fields: ['level'] },
  { name: 'by-code', fields: ['code'] },
] as const;

const isIndexed = (value: unknown): boolean =>
  typeof value === 'string' || (typeof value === 'number' && !Number.isNaN(value));

/**
 * Returns the index and the range that contain all matching records in the order of time, and the conditions that each
 * record must still meet.
 */
function select(database: LogDatabase, { fromDate, filter = {} }: LogCriteria) {
  const { store } = database.transaction('logs');
  const indexFor = filterIndexes.find(
    ({ name, fields }) =>
      store.indexNames.contains(name) && fields.every((field) => isIndexed(filter[field])),
  );
  if (!indexFor) {
    const range = fromDate && IDBKeyRange.lowerBound(fromDate);
    return { index: store.index('by-when'), range, conditions: Object.entries(filter) };
  }
  const values = indexFor.fields.map((field) => filter[field]);
  const afterAnyDate = [...values, []];
  return {
    index: store.index(indexFor.name),
    range: IDBKeyRange.bound(fromDate ? [...values, fromDate] : values, afterAnyDate),
    conditions: Object.entries(filter).filter(([field]) => !indexFor.fields.some((name) => name === field)),
  };
}

function matches(record: LogRecord, conditions: [string, unknown][]): boolean {
  return conditions.every(
    ([field, value]) => Object.hasOwn(record, field) && record[field as keyof LogFilter] === value,
  );
}

export async function findLogs(
  database: LogDatabase,
  { fromIndex = 0, size = Infinity, direction = 'next', ...criteria }: LogPageRequest = {},
): Promise<LogRecord[]> {
  const { index, range, conditions } = select(database, criteria);
  const found: LogRecord[] = [];
  let toSkip = fromIndex;
  let cursor = await index.openCursor(range, direction);
  if (conditions.length === 0 && toSkip > 0) {
    cursor = (await cursor?.advance(toSkip)) ?? null;
    toSkip = 0;
  }
  while (cursor && found.length < size) {
    if (matches(cursor.value, conditions) && --toSkip < 0) found.push(cursor.value);
    cursor = await cursor.continue();
  }
  return found;
}

export async function countLogs(database: LogDatabase, criteria: LogCriteria = {}): Promise<number> {
  const { index, range, conditions } = select(database, criteria);
  if (conditions.length === 0) return index.count(range);
  let count = 0;
  let cursor = await index.openCursor(range);
  while (cursor) {
    if (matches(cursor.value, conditions)) count += 1;
    cursor = await cursor.continue();
  }
  return count;
}

const BATCH_SIZE = 500;

/** Returns all records, oldest first. */
export async function readAllLogs(database: LogDatabase): Promise<LogRecord[]> {
  const { store } = database.transaction('logs');
  const logs: LogRecord[] = [];
  let batch = await store.getAll(null, BATCH_SIZE);
  while (batch.length > 0) {
    logs.push(...batch);
    batch = await store.getAll(IDBKeyRange.lowerBound(batch.at(-1)?.id, true), BATCH_SIZE);
  }
  return logs.sort((a, b) => a.when.getTime() - b.when.getTime());
}

/**
 * Returns all records in batches, oldest first, because there can be more than fit into memory. Ends at the record that is the
 * newest one now: otherwise, records that are written in the meantime could keep it running. If the computer's clock was set
 * back, the newest record is later than the present time.
 */
export async function* readLogsInOrder(database: LogDatabase): AsyncGenerator<LogRecord[]> {
  const newest = await database.transaction('logs').store.index('by-when').openKeyCursor(null, 'prev');
  if (!newest) return;
  const until = newest.key;
  let from = new Date(0);
  /** Number of records with exactly the time `from` that have been read. */
  let known = 0;
  for (;;) {
    const range = IDBKeyRange.bound(from, until);
    const found = await database.getAllFromIndex('logs', 'by-when', range, BATCH_SIZE + known);
    const batch = found.slice(known);
    const last = batch.at(-1)?.when;
    if (!last) return;
    yield batch;
    from = last;
    known = found.filter(({ when }) => when.getTime() === last.getTime()).length;
  }
}
