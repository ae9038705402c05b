import { createFamilyParser } from '../record-stream';
import { talvaneDataTypes } from './data-types';

export { talvaneDataTypes };

/** Cuts the instrument's live stream into records. */
export const { parser: talvaneRecordStreamParser } = createFamilyParser({
  validHeaderLength: [10, 12],
  dataTypes: talvaneDataTypes,
});
