import { createFamilyParser } from '../record-stream';
import { talvaneDataTypes } from './data-types';

export { talvaneDataTypes };

/** Finds the records in the instrument's live stream. */
export const { parser: talvaneRecordStreamParser } = createFamilyParser({
  validHeaderLength: [10, 12],
  dataTypes: talvaneDataTypes,
});
