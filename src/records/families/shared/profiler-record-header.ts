/*
 * Describes the leading bytes that profiler records share: identity, time, sensor readings, and
 * the settings needed to scale later data. Fields up to byte 51 have fixed offsets, while those
 * from 54 on pass through `startingAt`, which asks the record itself how far they have moved.
 * Bytes 2–3, 30–31, 34–35, 37, 52–53 and 66–71 are left undescribed here; `ProfilerStatusRecord`
 * takes most of them, and the record classes built on it use the word at 30 for their beam counts.
 * `offsetOfData` and `velocityScaling` are read again by those subclasses, to find the data blocks
 * and to scale velocities.
 */
import { withFields } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { cached, flags, group, i16, i8, physicalBeams, startingAt, u16, u32, u8 } from '../../layout';
import { dataErrors } from './data-errors';
import { dateAndTime } from './date-and-time';
import { fourBeams } from './dimensions';

/**
 * Declares the getter one step below the fields, because the field table is an argument of the
 * `extends` clause and is evaluated before `ProfilerRecordHeader` exists. The callback of
 * `startingAt` can therefore name this class as its parameter type, and a subclass can still
 * override the getter.
 */
abstract class ProfilerRecord extends HeaderedRecord {
  /** Whether the ambiguity velocity takes four bytes instead of two, which shifts all fields after it. */
  get _isAmbiguityVelocity32bit(): boolean {
    // With false the shift is 0: the ambiguity velocity fills bytes 52–53 and `dataSetDescription`
    // follows at 54. An override that returns true adds 2, so the velocity may take 52–55,
    // `dataSetDescription` moves to 56, `error` from 64 to 66 and `ensembleCounter` from 72 to 74.
    // Only the fields inside `startingAt` move. `ProfilerStatusRecord` declares its own words at
    // the plain offsets 52, 66 and 68, which match the layout for false.
    return false;
  }
}

/** The fields at the beginning of most profiler records' data. Subclasses describe the bytes in its gaps. */
export abstract class ProfilerRecordHeader extends withFields(ProfilerRecord, {
  version: u8(0, { level: 'hide', description: 'Version number of the Data Record Definition.' }),
  offsetOfData: u8(1, {
    level: 'hide',
    unit: 'bytes',
    description: 'Number of bytes from start of the record to start of the actual data.',
  }),
  serialNumber: u32(4, { level: 'basic', description: 'Instrument serial number from factory.' }),
  ...dateAndTime(8),
  speedOfSound: u16(16, {
    divide: 10,
    level: 'basic',
    unit: 'm/s',
    precision: 1,
    description: ['Speed of sound used by the instrument.', 'Raw data given as 0.1 m/s'],
  }),
  temperature: i16(18, {
    divide: 100,
    level: 'basic',
    unit: '°C',
    precision: 2,
    description: ['Reading from the temperature sensor.', 'Raw data given as 0.01 °C'],
  }),
  pressure: u32(20, {
    divide: 1000,
    level: 'basic',
    unit: 'dBar',
    precision: 3,
    description: 'Raw data given as 0.001 dBar',
  }),
  heading: u16(24, {
    divide: 100,
    level: 'basic',
    unit: 'deg',
    precision: 2,
    description: 'Raw data given as 0.01 degrees',
  }),
  pitch: i16(26, {
    divide: 100,
    level: 'basic',
    unit: 'deg',
    precision: 2,
    description: 'Raw data given as 0.01 degrees',
  }),
  roll: i16(28, {
    divide: 100,
    level: 'basic',
    unit: 'deg',
    precision: 2,
    description: 'Raw data given as 0.01 degrees',
  }),
  cellSize: u16(32, {
    divide: 1000,
    level: 'basic',
    unit: 'm',
    description: ['Size of each cell (resolution) on the beam.', 'Raw data given as mm'],
  }),
  nominalCorrelation: u8(36, {
    unit: '%',
    description: 'The nominal correlation for the configured combination of cell size and velocity range',
  }),
  batteryVoltage: u16(38, {
    divide: 10,
    level: 'basic',
    unit: 'V',
    precision: 1,
    description: 'Raw value given in 0.1 Volt',
  }),
  magnetometer: group(40, {
    x: i16(0, 'X axis flux raw value in last measurement interval'),
    y: i16(2, 'Y axis flux raw value in last measurement interval'),
    z: i16(4, 'Z axis flux raw value in last measurement interval'),
  }),
  accelerometer: group(46, {
    x: i16(0, {
      divide: 16384,
      unit: 'g',
      description: [
        'Raw accelerometer X axis value in last measurement interval',
        'Raw value divided by 16384 will give vector [x,y,z] of length 1',
        "The instrument's unit is gravity. For m/s², divide the raw value by 16384 and multiply it by a calibrated gravity of 9.819 m/s².",
      ],
    }),
    y: i16(2, {
      divide: 16384,
      unit: 'g',
      description: [
        'Raw Y axis value in last measurement interval',
        'Raw value divided by 16384 will give vector [x,y,z] of length 1',
      ],
    }),
    z: i16(4, {
      divide: 16384,
      unit: 'g',
      description: [
        'Raw Z axis value in last measurement interval.',
        'Raw value divided by 16384 will give vector [x,y,z] of length 1',
      ],
    }),
  }),
  ...startingAt((record: ProfilerRecord) => (record._isAmbiguityVelocity32bit ? 2 : 0), {
    dataSetDescription: physicalBeams(54, {
      description: [
        'Data set description.',
        '0-3 Physical beam used for 1st data set.',
        '4-7 Physical beam used for 2nd data set.',
        '8-11 Physical beam used for 3th data set.',
        '12-16 Physical beam used for 4th data set.',
      ],
      storage: fourBeams,
    }),
    transmittedEnergy: u16(56, 'Transmitted energy.'),
    velocityScaling: i8(58, 'Velocity scaling used to scale velocity data.'),
    powerLevel: i8(59, { unit: 'dB', description: 'Configured power level' }),
    magnetometerTemperature: i16(60, {
      divide: 1000,
      unit: '°C',
      precision: 3,
      description: ['Magnetometer temperature reading.', 'Uncalibrated', 'Raw data in 1/1000 °C'],
    }),
    realTimeClockTemperature: i16(62, {
      divide: 100,
      unit: '°C',
      precision: 2,
      description: ['Real Time Clock temperature reading.', 'Raw data given as 0.01 °C.'],
    }),
    error: cached(flags(64, dataErrors)),
    ensembleCounter: u32(72, {
      level: 'basic',
      description: 'Counts the number of ensembles in both averaged and burst data',
    }),
  }),
}) {}
