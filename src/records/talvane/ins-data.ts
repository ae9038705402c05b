import { defineRecord, withFields } from '../define-record';
import { bit, f32, f64, flags, fromOffsetOfData } from '../layout';
import { attitudeTable, floatQuality } from './attitude';
import { axes } from './axes';
import { TalvaneRecord } from './talvane-record';

/** The part of an INS record that it has in common with an AHRS record. */
export abstract class AhrsRecordBase extends withFields(TalvaneRecord, attitudeTable(floatQuality)) {}

/** The inertial navigation solution. */
export class InsDataV2 extends defineRecord(
  AhrsRecordBase,
  { className: 'InsDataV2', validIds: [220], version: 2, idLabels: { 220: 'INS' } },
  {
    ...fromOffsetOfData({
      fomIns: f32(72, { level: 'basic', description: 'Quality measure of INS (0 when not running)' }),
      statusIns: flags(76, { latLonIsValid: bit(0, 'True if output of LatLon is valid data') }),
      courseOverGround: f32(80, { unit: 'deg', description: 'Course over ground' }),
      temperature: f32(84, { unit: '°C', description: '' }),
      pressure: f32(88, { unit: 'bar', description: 'Hydrostatic pressure.' }),
      altitude: f32(92, {
        level: 'basic',
        unit: 'm',
        description: 'Height above sea floor as measured by the altimeter.',
      }),
      // Seven decimals of a degree are about a centimeter.
      latitude: f64(96, { level: 'basic', unit: 'deg', precision: 7, description: '' }),
      longitude: f64(104, { level: 'basic', unit: 'deg', precision: 7, description: '' }),
      positionNed: axes(120, { level: 'basic', unit: 'm' }, [
        'X position in NED.',
        'Y position in NED.',
        'Z position in NED.',
      ]),
      velocityNed: axes(132, { unit: 'm/s' }, [
        'Vx. Velocity in NED.',
        'Vy. Velocity in NED.',
        'Vz. Velocity in NED.',
      ]),
      velocityVehicle: axes(144, { unit: 'm/s' }, [
        'Vx. Velocity in vehicle.',
        'Vy. Velocity in vehicle.',
        'Vz. Velocity in vehicle.',
      ]),
      speedOverGround: f32(156, { level: 'basic', unit: 'm/s', description: 'Speed over ground' }),
      turnRate: axes(160, { unit: 'deg/s' }, [
        'Turning rate in vehicle X.',
        'Turning rate in vehicle Y.',
        'Turning rate in vehicle Z.',
      ]),
    }),
  },
) {}
