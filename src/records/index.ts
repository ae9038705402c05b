export * from './types';
export { DataRecord } from './data-record';
export { HeaderedRecord } from './headered-record';
export { UnknownRecord } from './unknown-record';
export { StringData } from './string-data';
export { cachedGetter } from './cached-getter';
export { placeFor } from './place-for';
export { columnReader, type ColumnReader } from './column-reader';
export type { RecordPlace } from './layout/record-place';
export { parseConfigText } from './config-text';
export { coordinateAxisLabels } from './axis-labels';
export {
  createFamilyParser,
  createRecordStream,
  type RecordStream,
  type RecordStreamOptions,
} from './record-stream';
export { RecordCutter, type Framing } from './record-cutter';
export { commonHeader, readRecordHeader, soundHeaders } from './record-header';
