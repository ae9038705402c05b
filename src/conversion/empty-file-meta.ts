import type { FileMeta } from './messages';

/** Metadata of files that contain no records or have not been scanned. */
export const emptyFileMeta: FileMeta = {
  content: [],
  fileOrder: [],
  filesWithoutRecords: [],
  stringData: '',
  sensorConfig: { ID: { STR: 'Unknown Sensor', SN: 0 }, GETCLOCKSTR: { TIME: '' } },
  pressureData: [],
  range: [],
};
