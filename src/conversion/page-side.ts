// What the page itself needs of the conversions, and workers that know no record classes. The front door beside this
// one loads those of every family.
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
