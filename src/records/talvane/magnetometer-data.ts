import { defineRecord } from '../define-record';
import { bit, cached, flags, fromOffsetOfData } from '../layout';
import { axes } from './axes';
import { TalvaneRecord } from './talvane-record';

/** One magnetometer sample. The status shows which other parts of the instrument were on. */
export class MagnetometerData extends defineRecord(
  TalvaneRecord,
  { className: 'MagnetometerData', validIds: [135], idLabels: { 135: 'Magnetometer' } },
  {
    status: cached(
      flags(12, {
        isCompensatedForHardIron: bit(0, '0 = Not compensated for hard iron, 1 = Compensated for hard iron'),
        dvlActive: bit(29, '0 = off, 1 = on'),
        dvlAcousticsActive: bit(30, '0 = off, 1 = on'),
        dvlTransmitterActive: bit(31, '0 = off, 1 = on'),
      }),
    ),
    ...fromOffsetOfData({
      magnetometer: axes(0, { level: 'basic', unit: 'gauss' }),
    }),
  },
) {}
