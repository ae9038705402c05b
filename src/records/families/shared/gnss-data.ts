/*
 * Lays out the data of a satellite receiver's record as a table that ties each value to a byte
 * offset, an integer type and a scale. The offsets are fixed and leave gaps at 18–31 and 110–115,
 * so a changed width or offset affects only its own field and moves no other. Stored integers
 * become units through `divide` or `times`: a longitude of 105,000,000 reads as 10.5 deg. None of
 * the fields is made conditional on `includedData`, `validFlags` or `fixStatusFlags`, so a caller
 * has to look at those bits before relying on a heading, a UTC time or a position.
 */
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { bit, bits, cached, flags, group, i16, i32, u16, u32, u8 } from '../../layout';
import { dateAndTime } from './date-and-time';

/**
 * Gives a readable text to codes beyond the end of a `texts` list and keeps the number visible.
 * `fixType` lists texts for 0 to 5 in a whole byte, so 6 becomes "Unknown (6)". The bit fields can
 * exceed their lists too: `powerSaveModeState` has three bits but six texts, which leaves 6 and 7,
 * and `carrierSolution` has two bits but three texts, which leaves 3. The position in each list is
 * the code, so a new text must go in at its own number.
 */
const otherText = (code: number) => `Unknown (${code})`;

/** One solution of a satellite receiver. */
export class GnssData extends defineRecord(
  HeaderedRecord,
  { className: 'GnssData', validIds: [65], idLabels: { 65: 'GNSS Data' } },
  {
    version: u8(0, { level: 'hide', description: 'Version number of the Data Record Definition.' }),
    offsetOfData: u8(1, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of the record to start of the actual data.',
    }),
    includedData: cached(
      flags(
        2,
        {
          compassIncluded: bit(2, 'Compass included.'),
          accelerometerIncluded: bit(3, 'Accelerometer (tilt) included.'),
        },
        { level: 'hide' },
      ),
    ),
    ...dateAndTime(4),
    heading: u16(12, {
      divide: 100,
      level: 'basic',
      unit: 'deg',
      description: 'Heading stored in increments of 0.01 deg.',
    }),
    pitch: i16(14, {
      divide: 100,
      level: 'basic',
      unit: 'deg',
      description: 'Pitch stored in increments of 0.01 deg.',
    }),
    roll: i16(16, {
      divide: 100,
      level: 'basic',
      unit: 'deg',
      description: 'Roll stored in increments of 0.01 deg.',
    }),
    gpsTimeOfWeek: u32(32, { unit: 'ms', description: 'GPS time of week of the navigation epoch.' }),
    yearUtc: u16(36, 'Year UTC.'),
    monthUtc: u8(38, 'Month UTC.'),
    dayUtc: u8(39, 'Day UTC.'),
    hourUtc: u8(40, 'Hour UTC.'),
    minuteUtc: u8(41, 'Minute UTC.'),
    secondUtc: u8(42, 'Second UTC.'),
    validFlags: flags(
      43,
      {
        validDate: bit(0, 'Valid UTC Date.'),
        validTime: bit(1, 'Valid UTC Time of Day.'),
        fullyResolved: bit(2, 'UTC Time of Day has been fully resolved.'),
        validMagneticDeclination: bit(3, 'Valid magnetic declination.'),
      },
      { level: 'hide' },
    ),
    timeAccuracy: u32(44, { unit: 'ns', description: 'Time accuracy.' }),
    nanoSecond: i32(48, { unit: 'ns', description: 'Nano fraction of a second -1e9/1e9.' }),
    fixType: u8(52, {
      texts: [
        'No fix',
        'Dead reckoning only',
        '2D fix',
        '3D fix',
        'GNSS + dead reckoning combined',
        'Time only fix',
      ],
      otherText,
      level: 'basic',
      description: [
        'Type of fix:',
        '0: no fix',
        '1: dead reckoning only',
        '2: 2D fix',
        '3: 3D fix',
        '4: GNSS + dead reckoning combined',
        '5: time only fix',
      ],
    }),
    fixStatusFlags: group(
      53,
      {
        gnssFixOk: bit(0, 'True if valid fix (i.e. within DOP and accuracy masks)'),
        differentialSolution: bit(1, 'Differential corrections were applied'),
        powerSaveModeState: bits(2, 3, {
          texts: [
            'PSM is not active',
            'Enabled',
            'Acquisition',
            'Tracking',
            'Power Optimized Tracking',
            'Inactive',
          ],
          otherText,
          description: [
            'Power Save Mode.',
            '0: PSM is not active',
            '1: Enabled (an intermediate state before acquisition state)',
            '2: Acquisition',
            '3: Tracking',
            '4: Power Optimized Tracking',
            '5: Inactive',
          ],
        }),
        headingValid: bit(5, 'True if heading of vehicle is valid'),
        carrierSolution: bits(6, 2, {
          texts: ['No carrier phase range solution', 'Float solution', 'Fixed solution'],
          otherText,
          description: [
            'Carrier phase range solution status:',
            '0: No carrier phase range solution',
            '1: Float solution (no fixed integer carrier phase measurement used)',
            '2: Fixed solution (one or more fixed integer carrier phase measurement used)',
          ],
        }),
      },
      { level: 'hide' },
    ),
    fixStatusFlagsAdditional: flags(
      54,
      {
        confirmedAvailable: bit(
          5,
          'Information about UTC Date and Time of Day validity confirmation is available.',
        ),
        confirmedDate: bit(6, 'UTC Date validity could be confirmed.'),
        confirmedTime: bit(7, 'UTC Time of Day validity could be confirmed.'),
      },
      { level: 'hide' },
    ),
    numberOfSatellites: u8(55, { level: 'basic', description: 'Number of satellites used in Nav Solution.' }),
    // Seven decimals of a degree are about a centimeter.
    longitude: i32(56, {
      divide: 10_000_000,
      precision: 7,
      level: 'basic',
      unit: 'deg',
      description: 'Longitude stored in increments of 1e-7 deg.',
    }),
    latitude: i32(60, {
      divide: 10_000_000,
      precision: 7,
      level: 'basic',
      unit: 'deg',
      description: 'Latitude stored in increments of 1e-7 deg.',
    }),
    heightAboveEllipsoid: i32(64, {
      times: 0.001,
      level: 'basic',
      unit: 'm',
      description: 'Height above ellipsoid stored in millimetres.',
    }),
    heightAboveSeaLevel: i32(68, {
      times: 0.001,
      level: 'basic',
      unit: 'm',
      description: 'Height above mean sea level stored in millimetres.',
    }),
    horizontalAccuracy: u32(72, {
      times: 0.001,
      unit: 'm',
      description: 'Horizontal accuracy estimate stored in millimetres.',
    }),
    verticalAccuracy: u32(76, {
      times: 0.001,
      unit: 'm',
      description: 'Vertical accuracy estimate stored in millimetres.',
    }),
    velocityNorth: i32(80, {
      times: 0.001,
      level: 'basic',
      unit: 'm/s',
      description: 'NED north velocity stored in mm/s.',
    }),
    velocityEast: i32(84, {
      times: 0.001,
      level: 'basic',
      unit: 'm/s',
      description: 'NED east velocity stored in mm/s.',
    }),
    velocityDown: i32(88, {
      times: 0.001,
      level: 'basic',
      unit: 'm/s',
      description: 'NED down velocity stored in mm/s.',
    }),
    groundSpeed: i32(92, {
      times: 0.001,
      level: 'basic',
      unit: 'm/s',
      description: 'Ground speed (2D) stored in mm/s.',
    }),
    headingOfMotions: i32(96, {
      divide: 100_000,
      level: 'basic',
      unit: 'deg',
      description: 'Heading of motion (2D) stored in increments of 1e-5 deg.',
    }),
    speedAccuracy: u32(100, {
      times: 0.001,
      unit: 'm/s',
      description: 'Speed accuracy estimate stored in mm/s.',
    }),
    headingAccuracy: u32(104, {
      divide: 100_000,
      unit: 'deg',
      description: 'Heading accuracy estimate stored in increments of 1e-5 deg.',
    }),
    positionDOP: u16(108, {
      times: 0.01,
      description: 'Position dilution of precision stored in increments of 0.01.',
    }),
    headingVehicle: i32(116, {
      divide: 100_000,
      unit: 'deg',
      description: 'Vehicle heading (2D) stored in increments of 1e-5 deg.',
    }),
    magneticDeclination: i16(120, {
      divide: 1000,
      unit: 'deg',
      description: 'Magnetic declination stored in increments of 1e-3 deg.',
    }),
    magneticDeclinationAccuracy: u16(122, {
      divide: 100,
      unit: 'deg',
      description: 'Magnetic declination accuracy stored in increments of 0.01 deg.',
    }),
  },
) {}
