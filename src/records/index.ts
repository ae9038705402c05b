export * from './types';
export { DataRecord } from './data-record';
export { HeaderedRecord } from './headered-record';
export { UnknownRecord } from './unknown-record';
export { StringData } from './string-data';
export { cachedGetter } from './cached-getter';
export { parseConfigText } from './config-text';
export { coordinateAxisLabels } from './axis-labels';
export {
  createFamilyParser,
  createRecordStream,
  type RecordStream,
  type RecordStreamOptions,
} from './record-stream';
export { readRecordHeader } from './record-header';
export { allDataTypes, buildRecordClassLookup, createDataset } from './class-lookup';
export { DatasetSplitter } from './dataset-splitter';
export { readDatasets, type DatasetProgress } from './read-datasets';
