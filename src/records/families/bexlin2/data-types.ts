/*
 * Maps the names of the three record classes of this family to the classes, checked against
 * RecordClassMap while keeping their exact types.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { KorvelDataFormat8 } from './korvel-data-format-8';

export const bexlin2DataTypes = {
  KorvelDataFormat8,
  SpectrumDataV3,
  StringData,
} as const satisfies RecordClassMap;
