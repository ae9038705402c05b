import type { FileMeta } from './messages';

/** Of files that hold nothing, or have not been scanned. */
export const emptyFileMeta: FileMeta = {
  content: [],
  filesWithoutRecords: [],
  stringData: '',
  sensorConfig: { ID: { STR: 'Unknown Sensor', SN: 0 }, GETCLOCKSTR: { TIME: '' } },
  pressureData: [],
  range: [],
};
