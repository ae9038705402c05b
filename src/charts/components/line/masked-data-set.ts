import { createDataSet, type DataSchema, type DataSet } from '../../kit';
import type { SeriesMapping } from '../common/types';

export function maskedColumn(y: string): string {
  return `${y}__masked`;
}

/** Returns the data of a series. If masking is on, this is a copy with gaps instead of the hidden values. */
export function buildMaskedLineDataSet(
  dataset: DataSet,
  mapping: SeriesMapping,
  isMaskEnabled: boolean,
): DataSet {
  if (mapping.mask === undefined || !isMaskEnabled) return dataset;
  const columns = dataset.readBack();
  const x = columns[mapping.x];
  const mask = columns[mapping.mask];
  if (!x) throw new Error('mask enabled but x data not found in dataset');
  if (!mask) throw new Error('mask enabled but not found in dataset');
  if (!(mask instanceof Uint8Array)) throw new Error('line mask must be stored as Uint8Array');
  if (mask.length !== x.length) throw new Error('line mask not same length as x');
  if (typeof mapping.y !== 'string') throw new Error('line mask is not supported for constant values');
  const y = columns[mapping.y];
  if (!y) throw new Error('mask enabled but y data not found in dataset');
  if (y.length !== mask.length) throw new Error('line mask not same length as y');

  const shown = Float32Array.from(y, (value, index) => (mask[index] === 1 ? value : NaN));
  const color = mapping.color === undefined ? undefined : columns[mapping.color];
  const schema: DataSchema = {
    [mapping.x]: dataset.schema[mapping.x],
    [maskedColumn(mapping.y)]: Float32Array,
    ...(color && { [mapping.color!]: Uint32Array }),
  };
  const masked = createDataSet(schema);
  // Copies, because the other data set continues to write to its own arrays.
  masked.setSamples({
    [mapping.x]: x.slice(),
    [maskedColumn(mapping.y)]: shown,
    ...(color && { [mapping.color!]: color.slice() }),
  });
  return masked;
}
