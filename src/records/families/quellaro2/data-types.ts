/*
 * Gathers the record classes of one instrument family into a single map.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { CurrentProfileDataV7 } from '../shared/current-profile-data';
import { VelocityDataV3 } from '../shared/velocity-data';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { WaveData } from '../shared/wave-data';

/**
 * `satisfies` checks the entries against `RecordClassMap` without widening them, so callers keep
 * the exact class under each key.
 */
export const quellaro2DataTypes = {
  CurrentProfileDataV7,
  SpectrumDataV3,
  StringData,
  VelocityDataV3,
  WaveData,
} as const satisfies RecordClassMap;
