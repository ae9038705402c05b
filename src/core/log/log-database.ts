import { openDB, type DBSchema, type IDBPDatabase } from 'idb';
import type { LogRecord } from './types';

interface LogSchema extends DBSchema {
  logs: {
    key: number;
    value: LogRecord;
    indexes: {
      'by-when': Date;
      'by-level': [level: string, when: Date];
      'by-code': [code: number, when: Date];
      'by-level-code': [level: string, code: number, when: Date];
    };
  };
  config: { key: string; value: { key: string; value: string } };
}

export type LogDatabase = IDBPDatabase<LogSchema>;

export function openLogDatabase(name: string): Promise<LogDatabase> {
  return openDB<LogSchema>(name, 2, {
    upgrade(database, oldVersion, _newVersion, transaction) {
      if (oldVersion < 1) {
        const logs = database.createObjectStore('logs', { keyPath: 'id', autoIncrement: true });
        logs.createIndex('by-when', 'when');
      }
      if (oldVersion < 2) {
        database.createObjectStore('config', { keyPath: 'key' });
        // An index for each combination of filters in the log viewer.
        const logs = transaction.objectStore('logs');
        logs.createIndex('by-level', ['level', 'when']);
        logs.createIndex('by-code', ['code', 'when']);
        logs.createIndex('by-level-code', ['level', 'code', 'when']);
      }
    },
  });
}

const PURGE_BATCH_SIZE = 1000;

/** Deletes some of the records from `until` or before. Returns false if no more can be left. */
async function purgeBatch(database: LogDatabase, until: Date): Promise<boolean> {
  const { store, done } = database.transaction('logs', 'readwrite');
  const tooOld = IDBKeyRange.upperBound(until);
  const ids = await store.index('by-when').getAllKeys(tooOld, PURGE_BATCH_SIZE);
  ids.sort((a, b) => a - b);
  // Consecutive ids are deleted as one range, which is many times faster than one by one.
  let first = ids[0];
  for (const [index, id] of ids.entries()) {
    if (ids[index + 1] === id + 1) continue;
    void store.delete(IDBKeyRange.bound(first, id));
    first = ids[index + 1];
  }
  await done;
  return ids.length === PURGE_BATCH_SIZE;
}

/**
 * Deletes the records from `until` or before. After a long break there can be very many, so only the first batch
 * delays the start of the application. New records can be written between the batches.
 */
export async function purgeLogs(database: LogDatabase, until: Date): Promise<void> {
  if (!(await purgeBatch(database, until))) return;
  void (async () => {
    while (await purgeBatch(database, until));
  })();
}

/** Returns the log id of this installation, and creates the id when it is first requested. */
export async function readLogId(database: LogDatabase): Promise<string> {
  const { store, done } = database.transaction('config', 'readwrite');
  const saved = await store.get('logUUID');
  if (saved) return saved.value;
  const created = crypto.randomUUID();
  await store.add({ key: 'logUUID', value: created });
  await done;
  return created;
}
