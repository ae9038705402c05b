import { defineRecord } from '../define-record';
import { bit, cached, f32, flags, u16, u32 } from '../layout';
import { TalvaneRecord } from './talvane-record';
import { waterFields } from './water';

/** Distance to the seabed. */
export class AltimeterData extends defineRecord(
  TalvaneRecord,
  { className: 'AltimeterData', validIds: [170], idLabels: { 170: 'Altimeter' } },
  {
    status: cached(
      flags(12, {
        altimeterDistanceValid: bit(0, 'Altimeter distance valid'),
        altimeterQualityValid: bit(1, 'Altimeter quality valid'),
        pressureValid: bit(16, 'Pressure valid'),
        temperatureValid: bit(17, 'Temperature valid'),
      }),
    ),
    serialNumber: u32(16, 'Instrument serial number from factory.'),
    ...waterFields({ pressure: 'basic' }),
    altimeterDistance: f32(36, {
      level: 'basic',
      unit: 'm',
      description: 'Altimeter distance from seabed.',
    }),
    altimeterQuality: u16(40, 'Altimeter quality. Figure of merit (FOM)'),
  },
) {}
