// The part of this module for the page, and for workers that use no record classes. index.ts loads the record classes
// of every instrument family.
export type * from './messages';
export {
  CoordinateSystemOption,
  defaultConversionConfig,
  type ConversionConfig,
  type OutputFormat,
} from './conversion-config';
export { emptyFileMeta } from './empty-file-meta';
export { readConfiguration, type FoundConfiguration } from './configuration/read-configuration';
export { rebuildStringDataRecord } from './configuration/rebuild-record';
export { replaceConfiguration } from './configuration/replace-configuration';
export { convertDebugRecording, type DebugConversionResult } from './debug-recording/convert-debug-recording';
