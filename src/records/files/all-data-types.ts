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
 * The record classes of all families, for data files. The order matters: a name that several families use has the
 * position of the first family and the class of the last one, and of several classes with one id, the first position
 * wins.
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
