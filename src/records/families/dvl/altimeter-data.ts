import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { f32, u16 } from '../../layout';
import { capacityAndWakeUp, commonFields, numberOfBeams } from './common-fields';

/** Distance to the seabed. */
export class DF30AltimeterData extends defineRecord(
  HeaderedRecord,
  { className: 'DF30AltimeterData', validIds: [33], idLabels: { 33: 'Altimeter' } },
  {
    ...commonFields({
      numBeams: numberOfBeams('nBeams', 'basic'),
      status: capacityAndWakeUp,
      level: 'basic',
    }),
    altimeterDistance: f32(36, { level: 'basic', unit: 'm', description: 'Distance to the bottom' }),
    altimeterQuality: u16(40, 'Quality parameter'),
  },
) {}
