/*
 * Pins the order in which `LogMap` lists its codes, and three of the numbers.
 */
import { expect, it } from 'vitest';
import { LogMap } from './log-map';

it('lists the codes in the order of the log viewer', () => {
  const some = ['GENERIC_LOG', 'WRITE_LOCAL_DB_ERROR', 'APPLICATION_STOP', 'MOUNT_DATA_CARD_FAILED'];
  // Filtering keeps the order of the map, not that of `some`.
  expect(Object.keys(LogMap).filter((name) => some.includes(name))).toEqual(some);
  const { CHECKSUM_FAILED, UNKNOWN_DATA, FILE_DOWNLOAD_ERROR } = LogMap;
  expect([CHECKSUM_FAILED, UNKNOWN_DATA, FILE_DOWNLOAD_ERROR]).toEqual([1410, 1420, 1310]);
});
