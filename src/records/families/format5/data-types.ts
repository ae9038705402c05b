/*
 * Collects the family's record classes by name, with KorvelDataFormat5 for the ids 85 and 86.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { GnssData } from '../shared/gnss-data';
import { KorvelDataFormat5 } from './korvel-data-format-5';

export const df5DataTypes = { GnssData, KorvelDataFormat5, StringData } as const satisfies RecordClassMap;
