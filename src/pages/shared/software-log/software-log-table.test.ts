// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { beforeEach, expect, it } from 'vitest';
import type { AppLogger, LogOptions, LogPageRequest, LogRecord } from '../../../core';
import { publishLogger } from '../../../core/log/log';
import { createSoftwareLogTable } from './software-log-table';

const record = (id: number) => ({ id }) as LogRecord;

/**
 * Each read stays open until the test answers it or lets it fail, so the test decides in which
 * order the reads end.
 */
let reads: { request?: LogPageRequest; answer(logs: LogRecord[]): void; fail(): void }[];
let notices: unknown[];

beforeEach(() => {
  reads = [];
  notices = [];
  publishLogger({
    getSize: async () => 23,
    getFrom: (request) =>
      new Promise((answer, reject) => reads.push({ request, answer, fail: () => reject(new Error('lost')) })),
    clearAllLogs: () => Promise.reject(new Error('locked')),
    // Collects the messages of the notices, so that a test can count what the user is told.
    genericError: async (_error: unknown, options?: LogOptions) =>
      void notices.push(options?.notifyOptions?.message),
  } as Partial<AppLogger> as AppLogger);
});

/**
 * With 10 rows per page, the third page starts at index 20.
 */
const thirdPage = { page: 3, rowsPerPage: 10, sortBy: 'when', descending: false };

it('shows the result of the newest read, even if an older read ends later', async () => {
  const table = createSoftwareLogTable();
  void table.onRequest({ pagination: thirdPage });
  // The watcher of the filters calls resetTable(), which waits for the size before it reads. Its
  // read is therefore the second one, although it makes the first one outdated.
  table.level.value = 'ERROR';
  await flushPromises();
  expect(reads.map(({ request }) => request)).toEqual([
    { fromIndex: 20, size: 10, direction: 'next', filter: {} },
    { fromIndex: 0, size: 10, direction: 'prev', filter: { level: 'ERROR' } },
  ]);

  reads[1].answer([record(1)]);
  await flushPromises();
  // The newest result is on screen, but the older read is still open, so the table counts as
  // loading.
  expect(table.loading.value).toBe(true);
  // The late answer must change neither the rows nor the page: the table stays on page 1 in
  // descending order.
  reads[0].answer([record(2)]);
  await flushPromises();
  expect(table.logs.value).toEqual([record(1)]);
  expect(table.pagination.value).toMatchObject({ page: 1, descending: true, rowsNumber: 23 });
  expect(table.loading.value).toBe(false);
});

it('keeps its rows when the log cannot be read or cleared, and notifies the user once', async () => {
  const table = createSoftwareLogTable();
  void table.resetTable();
  await flushPromises();
  reads[0].answer([record(1)]);
  await flushPromises();

  void table.onRequest({ pagination: thirdPage });
  reads[1].fail();
  await flushPromises();
  // Clearing fails before resetTable() is reached, so the rows stay and no further read begins.
  // The failed read and the failed clearing give one notice each.
  await table.executeClearAllLogs();
  expect(table.logs.value).toEqual([record(1)]);
  expect(table.pagination.value.page).toBe(3);
  expect(table.loading.value).toBe(false);
  expect(notices).toEqual(['Error loading data from local database', 'Error clearing local database']);
});
