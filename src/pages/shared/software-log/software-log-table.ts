/*
 * Keeps the state of the log viewer and loads its rows from the logger, one page at a time. A
 * changed filter goes through resetTable(), which counts the matching records and returns to page
 * 1, while the table's own requests for a page or an order go through onRequest(). Both take a
 * number from startRead() before they wait for anything, and both write their results only while
 * that number is the newest. Failures are reported to the user and leave the rows as they were.
 */
import { computed, ref, shallowRef, watch } from 'vue';
import {
  LogMap,
  logger,
  reportFailure,
  type LogDirection,
  type LogFilter,
  type LogLevel,
  type LogRecord,
} from '../../../core';

interface Pagination {
  sortBy: string;
  descending: boolean;
  page: number;
  rowsPerPage: number;
  /** How many records match the filters. */
  rowsNumber: number;
}

/**
 * Pads a code to four digits: 42 becomes 0042.
 */
export const codeText = (code: number): string => String(code).padStart(4, '0');

const codeOptions: { label: string; value: 'ALL' | number }[] = [
  { label: 'ALL', value: 'ALL' },
  ...Object.entries(LogMap).map(([name, code]) => ({ label: `${codeText(code)}: ${name}`, value: code })),
];

const directionOf = (descending: boolean): LogDirection => (descending ? 'prev' : 'next');

/** The log viewer's state: it loads one page of the log at a time. */
export function createSoftwareLogTable() {
  const level = ref<'ALL' | LogLevel>('ALL');
  const code = ref<'ALL' | number>('ALL');
  const logs = shallowRef<LogRecord[]>([]);
  const pagination = ref<Pagination>({
    sortBy: 'when',
    descending: true,
    page: 1,
    rowsPerPage: 10,
    rowsNumber: 0,
  });
  const isWorkingClear = ref(false);
  // A counter and not a flag, because reads can overlap: when the first of two ends, the count is
  // 1 and the table is still loading.
  const readsAtWork = ref(0);

  /** The number of the newest read. The result of an older read no longer matches the filters and the page on screen. */
  let latestRead = 0;
  function startRead(): () => boolean {
    const read = ++latestRead;
    return () => read === latestRead;
  }

  // A filter set to ALL is left out altogether, since spreading `false` adds no property. With
  // both on ALL, the filter is empty.
  function currentFilter(): LogFilter {
    return {
      ...(level.value !== 'ALL' && { level: level.value }),
      ...(code.value !== 'ALL' && { code: code.value }),
    };
  }

  // The defaults are read at the moment of the call, so resetTable() can ask for index 0 alone and
  // get the current page size and order.
  async function getLogs(
    fromIndex: number,
    size = pagination.value.rowsPerPage,
    direction = directionOf(pagination.value.descending),
  ): Promise<LogRecord[]> {
    readsAtWork.value += 1;
    try {
      return (await logger?.getFrom?.({ fromIndex, size, filter: currentFilter(), direction })) ?? [];
    } finally {
      readsAtWork.value -= 1;
    }
  }

  async function getLogSize(): Promise<number> {
    try {
      return (await logger?.getSize?.({ filter: currentFilter() })) ?? 0;
    } catch (error) {
      await reportFailure(error, { message: 'Error reading log database size' });
      return 0;
    }
  }

  // Whether the read is still the newest is checked after waiting, because another one may have
  // started meanwhile.
  async function showLogs(reading: Promise<LogRecord[]>, isLatest: () => boolean, failure: string) {
    try {
      const found = await reading;
      if (isLatest()) logs.value = found;
    } catch (error) {
      await reportFailure(error, { message: failure });
    }
  }

  async function resetTable(): Promise<void> {
    const isLatest = startRead();
    const rowsNumber = await getLogSize();
    // A newer read may have started while the records were counted. Going on would put the page
    // number and the count of an outdated filter on screen.
    if (!isLatest()) return;
    pagination.value = { ...pagination.value, rowsNumber, page: 1 };
    await showLogs(getLogs(0), isLatest, 'Error reading local database');
  }

  async function onRequest({ pagination: wanted }: { pagination: Omit<Pagination, 'rowsNumber'> }) {
    const { page, rowsPerPage, sortBy, descending } = wanted;
    const isLatest = startRead();
    // Only the column `when` decides the direction. Sorting by another column keeps the direction
    // in use.
    const direction = directionOf(sortBy === 'when' ? descending : pagination.value.descending);
    const reading = getLogs((page - 1) * rowsPerPage, rowsPerPage, direction);
    await showLogs(reading, isLatest, 'Error loading data from local database');
    // The page changes only after its rows have been read, and `rowsNumber` is kept because a
    // request does not count the records again.
    if (isLatest()) pagination.value = { ...pagination.value, page, rowsPerPage, sortBy, descending };
  }

  async function executeClearAllLogs(): Promise<void> {
    isWorkingClear.value = true;
    try {
      await logger?.clearAllLogs?.();
      // Runs only if clearing succeeded; after a failure the old rows stay on screen.
      await resetTable();
    } catch (error) {
      await reportFailure(error, { message: 'Error clearing local database' });
    } finally {
      isWorkingClear.value = false;
    }
  }

  // Vue calls this once if both filters change in the same tick, so only one read starts.
  watch([level, code], resetTable);

  return {
    loading: computed(() => readsAtWork.value > 0 || isWorkingClear.value),
    isWorkingClear,
    level,
    code,
    logs,
    pagination,
    levelOptions: ['ALL', 'DEBUG', 'INFO', 'ERROR'],
    codeOptions,
    getLogs,
    getLogSize,
    resetTable,
    onRequest,
    executeClearAllLogs,
  };
}
