// Turns recordings into files that other programs read. `convert` and `scan` are the work of a worker each.
export type * from './messages';
export {
  CoordinateSystemOption,
  defaultConversionConfig,
  type ConversionConfig,
  type OutputFormat,
} from './conversion-config';
export { convert } from './convert';
export { scan } from './scan';
