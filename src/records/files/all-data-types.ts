import {
  bexlin2DataTypes,
  classicFamily1DataTypes,
  classicFamily2DataTypes,
  classicFamily3DataTypes,
  df5DataTypes,
  dvlDataTypes,
  halvestraDataTypes,
  quellaro2DataTypes,
  uvra2DataTypes,
} from '../families';
import { talvaneDataTypes } from '../talvane/data-types';
import type { RecordClassMap } from '../types';

/**
 * The record classes of all families, for data files. A name that several families use keeps its first
 * place and takes the last class, and where classes share an id the first place decides. So the order counts.
 */
export const allDataTypes: RecordClassMap = {
  ...df5DataTypes,
  ...bexlin2DataTypes,
  ...quellaro2DataTypes,
  ...uvra2DataTypes,
  ...dvlDataTypes,
  ...talvaneDataTypes,
  ...halvestraDataTypes,
  ...classicFamily1DataTypes,
  ...classicFamily2DataTypes,
  ...classicFamily3DataTypes,
};
