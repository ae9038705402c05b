// The classes of every family, and the code that reads data files: for workers and for pages that open files. Code that
// is loaded when the page starts doesn't import this file.
export type * from './types';
export { allDataTypes } from './all-data-types';
export { buildRecordClassLookup, createDataset } from './class-lookup';
export { DatasetSplitter } from './dataset-splitter';
export { readDatasets } from './read-datasets';
