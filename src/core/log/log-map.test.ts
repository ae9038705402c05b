import { expect, it } from 'vitest';
import { LogMap } from './log-map';

it('holds every code once, in the order of the log viewer', () => {
  const names = Object.keys(LogMap);
  expect(names).toHaveLength(123);
  expect([names[0], names[110], names[111], names[122]]).toEqual([
    'GENERIC_LOG',
    'WRITE_LOCAL_DB_ERROR',
    'APPLICATION_STOP',
    'MOUNT_DATA_CARD_FAILED',
  ]);
  const { CHECKSUM_FAILED, UNKNOWN_DATA, FILE_DOWNLOAD_ERROR } = LogMap;
  expect([CHECKSUM_FAILED, UNKNOWN_DATA, FILE_DOWNLOAD_ERROR]).toEqual([1410, 1420, 1310]);
});
