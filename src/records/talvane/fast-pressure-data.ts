/*
 * Describes record 150, whose table has a single float at the start of the data.
 */
import { defineRecord } from '../define-record';
import { f32, fromOffsetOfData } from '../layout';
import { TalvaneRecord } from './talvane-record';

/**
 * The configured offset is already subtracted from `pressure`, so callers must not subtract it
 * again.
 */
export class FastPressureData extends defineRecord(
  TalvaneRecord,
  { className: 'FastPressureData', validIds: [150], idLabels: { 150: 'FastPressure' } },
  {
    ...fromOffsetOfData({
      pressure: f32(0, {
        level: 'basic',
        unit: 'bar',
        description: [
          'Hydrostatic pressure. Calculated as measured pressure minus the configured offset.',
          'See SETMISSION,POFF.',
        ],
      }),
    }),
  },
) {}
