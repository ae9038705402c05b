import { defineRecord } from '../define-record';
import { attitudeTable, floatQuality, wholeQuality } from './attitude';
import { TalvaneRecord } from './talvane-record';

const identity = { validIds: [210], idLabels: { 210: 'AHRS' } };

/** The attitude solution, with quality figures in whole numbers. */
export class AhrsDataV1 extends defineRecord(
  TalvaneRecord,
  { ...identity, className: 'AhrsDataV1', version: 1 },
  attitudeTable(wholeQuality),
) {}

/** The attitude solution. */
export class AhrsDataV2 extends defineRecord(
  TalvaneRecord,
  { ...identity, className: 'AhrsDataV2', version: 2 },
  attitudeTable(floatQuality),
) {}
