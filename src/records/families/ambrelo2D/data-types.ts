/*
 * Collects this family's record classes under their own names; `satisfies` checks the map but
 * keeps the exact type of each class.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { CurrentProfileDataV7 } from '../shared/current-profile-data';
import { VelocityDataV3 } from '../shared/velocity-data';

export const ambrelo2DDataTypes = {
  CurrentProfileDataV7,
  SpectrumDataV3,
  StringData,
  VelocityDataV3,
} as const satisfies RecordClassMap;
