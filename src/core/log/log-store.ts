/*
 * Builds the log store on the IndexedDB log database. Opening it starts with deleting expired
 * records, then reads the log id. Each added record waits for the lookup of the operating system
 * and passes through `cleanCopy` before it is written. Reading goes to the query functions, and
 * the export runs in a worker that opens the database again by its name.
 */
import Bowser from 'bowser';
import type { OsDescription } from '../../host/bridge-types';
import { withTimeout } from '../../basics';
import { runInWorker } from '../workers';
import { cleanCopy } from './clean-copy';
import type { exportLogs } from './export-logs';
import { openLogDatabase, purgeLogs, readLogId } from './log-database';
import { countLogs, findLogs, readAllLogs } from './log-query';
import type { LogRecord, LogStore } from './types';

const DAY_MS = 86_400_000;
const OS_LOOKUP_TIMEOUT_MS = 1000;

const createExportWorker = () =>
  new Worker(new URL('./export-logs.worker.ts', import.meta.url), { type: 'module' });

/** Asks the host for the operating system until it has answered once. Until then, log records don't contain it. */
function createOsLookup(): () => Promise<OsDescription | undefined> {
  let answer: Promise<OsDescription | undefined> | undefined;
  return async () => {
    const bridge = globalThis.osBridge;
    if (!bridge) return undefined;
    // Calls share one promise, so the host is not asked for each record. After a failure or a
    // timeout the promise is dropped, and the next record asks again.
    answer ??= withTimeout(OS_LOOKUP_TIMEOUT_MS, bridge.getOs()).catch(() => {
      answer = undefined;
      return undefined;
    });
    return answer;
  };
}

/** Opens the log database and deletes the records that are at least `ttlDays` old. */
export async function createLogStore({ dbName = 'korvel-db', ttlDays = 30 } = {}): Promise<LogStore> {
  const database = await openLogDatabase(dbName);
  await purgeLogs(database, new Date(Date.now() - ttlDays * DAY_MS));
  const logUUID = await readLogId(database);
  const userAgent = Bowser.parse(navigator.userAgent);
  const lookUpOs = createOsLookup();

  return {
    logUUID,
    async addLog(record) {
      const osInfo = await lookUpOs();
      // Without an answer, `osInfo` is undefined and `cleanCopy` leaves it out.
      await database.add('logs', cleanCopy({ ...record, userAgent, osInfo }) as LogRecord);
    },
    getAllLogs: () => readAllLogs(database),
    exportLogs: (onProgress) =>
      runInWorker<typeof exportLogs>(createExportWorker, { databaseName: dbName }, { onProgress }),
    clearAllLogs: () => database.clear('logs'),
    getFrom: (request) => findLogs(database, request),
    getSize: (criteria) => countLogs(database, criteria),
  };
}
