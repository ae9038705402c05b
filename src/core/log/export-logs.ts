import { openLogDatabase } from './log-database';
import { countLogs, readLogsInOrder } from './log-query';
import type { LogRecord } from './types';

/** Errors have no JSON form of their own. */
const withoutErrors = (_key: string, value: unknown) => (value instanceof Error ? value.message : value);

/** Only these two fields can contain an error. Checking every field would take several times as long. */
function toJson(record: LogRecord): string {
  const holdsError = record.message instanceof Error || record.cause instanceof Error;
  return JSON.stringify(record, holdsError ? withoutErrors : undefined);
}

/** Returns all records as a JSON list, oldest first. The list is never in memory as a whole. */
export async function exportLogs(
  { databaseName }: { databaseName: string },
  { onProgress }: { onProgress: (fraction: number) => void },
): Promise<Blob> {
  const database = await openLogDatabase(databaseName);
  try {
    const total = await countLogs(database);
    const parts: Blob[] = [];
    let count = 0;
    for await (const records of readLogsInOrder(database)) {
      parts.push(new Blob([count > 0 ? ',' : '', records.map(toJson).join()]));
      count += records.length;
      onProgress(Math.min(1, count / total));
    }
    return new Blob(['[', ...parts, ']']);
  } finally {
    database.close();
  }
}
