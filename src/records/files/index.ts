// The classes of every family, and the reading of data files: for workers and for pages that open files. What the
// page starts with doesn't import them.
export type * from './types';
export { allDataTypes } from './all-data-types';
export { buildRecordClassLookup, createDataset } from './class-lookup';
export { DatasetSplitter } from './dataset-splitter';
export { readDatasets } from './read-datasets';
