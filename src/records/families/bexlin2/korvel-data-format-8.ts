/*
 * Declares the byte layout of record id 200, from which the base class gets its typed members. The
 * common part has fixed offsets and contains the flags that tell which blocks follow. The blocks
 * start at the stored `offsetOfData`, not at a constant, and are packed in the order of their
 * declaration, so an absent block takes no space and offsets inside a block count from its own
 * start. The status limits the rows of the velocity block, and stored sample counts give the
 * length of the probe and echo sounder data. Storage callbacks receive the whole record and derive
 * labels and positions from the same numbers.
 */
import { coordinateAxisLabels } from '../../axis-labels';
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import {
  bit,
  bits,
  blocks,
  cached,
  f32,
  flags,
  group,
  i16,
  instant,
  matrix,
  optional,
  u16,
  u32,
} from '../../layout';
import { beamLabels, elementsFrom } from '../shared/dimensions';
import { retrievalErrors, tagErrors } from '../shared/data-errors';

/**
 * Indexed by the four-bit wake-up code, so the order must not change: code 6 gives 'Watch dog'.
 * The codes 7 to 15 fit in the bits but have no entry; a stored 9 is read as 'Unknown'.
 */
const wakeUpStates = ['Bad power', 'Power on', 'RTC', 'RS422', 'Break', 'Break timeout', 'Watch dog'];
/**
 * Description lines for both wake-up members of the status. They are documentation only and don't
 * affect decoding, so a new code needs an entry here and in `wakeUpStates`.
 */
const wakeUpCodes = [
  '0000 = Bad Power',
  '0001 = Power Applied',
  '0010 = RTC Alarm',
  '0011 = Wakeup RS422',
  '0100 = BREAK',
  '0101 = BREAK (timeout)',
  '0110 = WatchDog',
];

/**
 * The bit numbers are positions in the flags word at byte 4. The keys double as the permitted
 * arguments of `has`, so renaming one without its use fails to compile. The blocks are declared in
 * the same order as these bits, and that order decides where each one is found: with bits 0 and 3
 * set, the matrix starts 28 bytes after the velocity block.
 */
const includedData = {
  velocityIncluded: bit(0, 'Velocity, correlation and amplitude data is included'),
  pressureIncluded: bit(1, 'Pressure data is included'),
  eulerAnglesIncluded: bit(2, 'Euler angles are included'),
  directionCosineMatrixIncluded: bit(3, 'Direction cosine matrix is included'),
  quaternionsIncluded: bit(4, 'Quaternions are included'),
  rawCompassIncluded: bit(5, 'Raw compass data is included'),
  rawAHRSIncluded: bit(6, 'Raw AHRS data is included'),
  pyroscienceAquaphoxIncluded: bit(7, 'PyroScience AquapHOx-TX data is included'),
  probeCheckIncluded: bit(8, 'Probe check data is included'),
  echosounderIncluded: bit(9, 'Echo sounder data is included'),
  rinkoEcIncluded: bit(10, 'RINKO-EC data is included'),
  seapointStmsIncluded: bit(11, 'Seapoint STM-S data is included'),
};
/**
 * The part of the record that must be readable before any block can be located. Both members lie
 * in the common part, so they never depend on a block.
 */
interface Contents {
  readonly offsetOfData: number;
  readonly includedData: Readonly<Record<keyof typeof includedData, boolean>>;
}
/**
 * Returns a test to be run on a record later, since no record exists while the layout is being
 * declared. `has('pressureIncluded')`, for example, is true for a record whose flags word has bit
 * 1 set.
 */
const has = (flag: keyof typeof includedData) => (record: Contents) => record.includedData[flag];

/**
 * The helpers that take this type are used in the base expression of the class. They name just the
 * members they read, because referring to the class itself there would be circular.
 */
interface Beams {
  readonly status: { readonly numberOfBeams: number };
}
/** The velocity block contains at most three beams, even if the status gives a higher number. */
const beams = ({ status }: Beams) => Math.min(status.numberOfBeams, 3);
/**
 * Rows and columns of the three velocity block matrices: one row for each beam, with a single
 * cell. Their offsets leave room for three rows whatever the status says: 4 + 3 * 4 = 16, 16 + 3 *
 * 2 = 22 and 22 + 3 * 2 = 28, the declared size of the block. With two beams the third place is
 * skipped, and the next block still starts after 28 bytes.
 */
const perBeam = [beams, 1] as const;

/**
 * The single cell has no distance along the beam, hence start 0, step 0 and count 1. The labels
 * use the limited number of beams, so that there are as many labels as matrix rows.
 */
const oneCellPerBeam = (record: Beams) => ({
  beamLabels: beamLabels(beams(record)),
  ...elementsFrom(0, 0, 1),
});

/**
 * Describes a matrix whose columns are samples at regular distances. The beam count is passed in,
 * because the probe and echo sounder matrices have a fixed number of rows that is independent of
 * the status. A probe check with blanking 0.5, distance 0.25 and two samples passes on 0.5, 0.25
 * and 2.
 */
const samplesAlong = (beamCount: number, start: number, step: number, count: number) => ({
  beamLabels: beamLabels(beamCount),
  ...elementsFrom(start, step, count),
});

/**
 * Shared by the three external sensor blocks, each of which stores this code as a signed word at
 * its start, so negative codes such as -5 are kept.
 */
const sensorStatus =
  'ERRNO driver status code from fetching the sample. A value of 0 indicates that everything is OK.';
/**
 * Shared by the validity flags at byte 2 of those blocks. Bit positions are not always contiguous:
 * the RINKO-EC block uses bits 0 and 2, so a stored 0b010 there sets neither flag.
 */
const isValid = 'True if it is is valid';

/**
 * Used twice: as a member of the block, and as the number of columns of `probeAmplitude`, which
 * starts right after it at byte 10. Two samples for three beams take 12 bytes, so that block is 22
 * bytes long.
 */
const probeSamples = u16(8, 'Number of samples per beam.');
/**
 * Also serves as both member and matrix dimension. It lies at byte 12 because this block has a
 * frequency before it, and the single row of samples starts at byte 14: three samples end at byte
 * 20.
 */
const echoSamples = u16(12, 'Number of samples per beam. Only the center beam is used.');
/** Stored in units of 0.01 dB. */
const decibels = i16(0, { times: 0.01, missing: -32768 });

/**
 * Three consecutive floats, 12 bytes in all, at an offset relative to the enclosing block. The
 * accelerometer therefore starts at 12, after the magnetometer, and so does the figure of merit
 * after the gyro.
 */
const rawAxes = (offset: number) =>
  group(offset, {
    x: f32(0, 'Raw X axis value in last measurement interval'),
    y: f32(4, 'Raw Y axis value in last measurement interval'),
    z: f32(8, 'Raw Z axis value in last measurement interval'),
  });

/**
 * What the storage callback of the probe amplitudes reads. The callback gets the record rather
 * than the block, hence the outer member.
 */
interface WithProbe {
  readonly probeCheckData: Readonly<Record<'blanking' | 'sampleDistance' | 'nSamplesPerBeam', number>>;
}
/**
 * The counterpart for the echo sounder, where the distance between samples is called `binSize`.
 */
interface WithEcho {
  readonly echosounderData: Readonly<Record<'blanking' | 'binSize' | 'nSamplesPerBeam', number>>;
}

/** One measurement of a velocimeter, with the additional data that the instrument is configured to store. */
export class KorvelDataFormat8 extends defineRecord(
  HeaderedRecord,
  { className: 'KorvelDataFormat8', validIds: [200], idLabels: { 200: 'Korvel DF8' } },
  {
    version: u16(0, { level: 'hide', description: 'Version number of this Data Record Definition.' }),
    offsetOfData: u16(2, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of record to start of non-common data fields.',
    }),
    includedData: cached(flags(4, includedData, { level: 'hide' })),
    unixTime: u32(8, {
      level: 'hide',
      description: ['Seconds since 1970-01-01 00:00:00 UTC.', 'Based on struct timespec'],
    }),
    nanoSeconds: u32(12, ['Nano seconds from last whole second.', 'Based on struct timespec']),
    dateTime: instant(
      (record: { readonly unixTime: number; readonly nanoSeconds: number }) =>
        record.unixTime * 1000 + Math.floor(record.nanoSeconds / 1e6),
      { level: 'basic', description: '' },
    ),
    ensembleCounter: u32(16, { level: 'basic', description: 'Ensemble counter.' }),
    waterTemperature: f32(20, {
      level: 'basic',
      unit: '°C',
      precision: 2,
      description: 'Reading from the temperature sensor.',
    }),
    soundSpeed: f32(24, {
      level: 'basic',
      unit: 'm/s',
      precision: 2,
      description: 'Configured or measured sound velocity.',
    }),
    batteryVoltage: f32(28, { level: 'basic', unit: 'V', precision: 2, description: 'Battery voltage' }),
    Current: f32(32, { name: 'current', unit: 'A', description: '' }),
    dewPointTemperature: f32(36, { unit: '°C', precision: 2, description: '' }),
    cpuTemperature: f32(40, { unit: '°C', precision: 2, description: '' }),
    fpgaTemperature: f32(44, { unit: '°C', description: '' }),
    rtcTemperature: f32(48, { unit: '°C', description: '' }),
    status: cached(
      group(
        52,
        {
          wakeUpState: bits(0, 4, {
            texts: wakeUpStates,
            description: ['Bit 0-3: Wakeup State', ...wakeUpCodes],
          }),
          prevWakeUpState: bits(4, 4, {
            texts: wakeUpStates,
            description: ['Bit 4-7: Previous Wakeup State', ...wakeUpCodes],
          }),
          coordinateSystem: bits(8, 2, {
            texts: ['ENU', 'XYZ', 'BEAM', 'na'],
            name: 'coordinateSystem',
            level: 'basic',
            description: [
              'Bit 8-9: Coordinate system',
              '00 = ENU (East North Up',
              '01 = XYZ',
              '10 = BEAM',
              '11 = na  ',
            ],
          }),
          numberOfBeams: bits(10, 3, 'Bit 10-12: Number of beams'),
          lastMeasureVoltageSkip: bit(13, 'Last measure voltage skip'),
          activeConfiguration: bit(14, 'True if active configuration'),
        },
        { bytes: 4 },
      ),
    ),
    error: cached(
      flags(56, {
        ...retrievalErrors([
          'Measurement not finished',
          "The Measurement and data storage/transmit didn't finish before next measurement started.",
        ]),
        fpgaClkLockError: bit(6, 'FPGA clock PLL Lock failure'),
        ...tagErrors,
        errorSensorPressure: bit(16, 'Error Reading Pressure Sensor'),
        errorSensorWaterTemperature: bit(17, 'Error Reading Water temperature Sensor'),
        errorSensorBattery: bit(18, 'Error Reading Battery Sensor'),
        errorSensorHumidity: bit(19, 'Error Reading Humidity Sensor'),
        errorSensorIMU: bit(20, 'Error Reading IMU'),
        errorSensorMagnetometer: bit(21, 'Error Reading Magnetometer'),
      }),
    ),
    ...blocks((record: Contents) => record.offsetOfData, {
      velocityData: optional(
        has('velocityIncluded'),
        group(
          0,
          {
            ambiguityVelocity: f32(0, { unit: 'm/s', description: 'Ambiguity velocity' }),
            velocity: matrix(4, perBeam, f32(0), {
              name: 'vel',
              // Velocity rows are named after axes instead of beams. `beamLabels` must come after
              // the spread, which contains a member of the same name that would otherwise win. The
              // labels lead to column names such as 'velX#1', next to 'ampBeam1#1'.
              storage: (record: Beams & { readonly coordinateSystemLabels: string[] }) => ({
                ...oneCellPerBeam(record),
                beamLabels: record.coordinateSystemLabels,
              }),
              unit: 'm/s',
              precision: 3,
              description: 'Velocity data',
            }),
            amplitude: matrix(16, perBeam, u16(0, { times: 0.01 }), {
              name: 'amp',
              storage: oneCellPerBeam,
              unit: 'dB',
              precision: 2,
              description: 'Amplitude data stored in increments of 0.01 dB.',
            }),
            correlation: matrix(22, perBeam, u16(0, { times: 0.01 }), {
              name: 'corr',
              storage: oneCellPerBeam,
              unit: '%',
              precision: 2,
              description: 'Correlation data stored in increments of 0.01%; the converted range is 0–100%.',
            }),
          },
          { level: 'basic', bytes: 28 },
        ),
      ),
      pressureData: optional(
        has('pressureIncluded'),
        group(
          0,
          {
            pressure: f32(0, { times: 10, unit: 'dBar', precision: 3, description: 'Pressure measurement' }),
            pressureSensorTemperature: f32(4, {
              unit: '°C',
              precision: 3,
              description: 'Temperature measured by the pressure sensor',
            }),
          },
          { level: 'basic' },
        ),
      ),
      eulerAnglesData: optional(
        has('eulerAnglesIncluded'),
        group(
          0,
          {
            heading: f32(0, { unit: 'deg', precision: 2, description: 'Heading angle.' }),
            pitch: f32(4, { unit: 'deg', precision: 2, description: 'Pitch angle.' }),
            roll: f32(8, { unit: 'deg', precision: 2, description: 'Roll angle.' }),
          },
          { level: 'basic' },
        ),
      ),
      dcmData: optional(
        has('directionCosineMatrixIncluded'),
        matrix(0, [3, 3], f32(0), {
          description:
            'This object exists if the Direction Cosine Matrix data included bit of the config byte is set. dcm00, dcm01, dcm02, dcm10...dcm22,',
          storage: { dimensions: ['time', 'output', 'input'] },
        }),
      ),
      quaternionsData: optional(
        has('quaternionsIncluded'),
        group(0, {
          w: f32(0, 'W component of the quaternion'),
          x: f32(4, 'X component of the quaternion'),
          y: f32(8, 'Y component of the quaternion'),
          z: f32(12, 'Z component of the quaternion'),
        }),
      ),
      rawCompassData: optional(
        has('rawCompassIncluded'),
        group(0, { magnetometer: rawAxes(0), accelerometer: rawAxes(12) }),
      ),
      rawAHRSData: optional(
        has('rawAHRSIncluded'),
        group(0, {
          gyro: rawAxes(0),
          figureOfMerit: f32(12, 'Figure of merit describing data quality.'),
          imuTemperature: f32(16, { unit: '°C', description: 'Temperature measured by the IMU sensor.' }),
        }),
      ),
      pyroscienceAquaphoxData: optional(
        has('pyroscienceAquaphoxIncluded'),
        group(0, {
          status: i16(0, sensorStatus),
          validity: flags(2, {
            dissolvedOxygenConcentrationValid: bit(0, isValid),
            oxygenVolumeFractionValid: bit(1, isValid),
            sampleTemperatureValid: bit(2, isValid),
          }),
          dissolvedOxygenConcentration: f32(4, {
            unit: 'umolar',
            description: 'Dissolved oxygen concentration given in umolar',
          }),
          oxygenVolumeFraction: f32(8, {
            unit: '%',
            description: 'Oxygen volume fraction given as a percentage',
          }),
          sampleTemperature: f32(12, { unit: '°C', description: 'Sample temperature given in Celsius' }),
        }),
      ),
      probeCheckData: optional(
        has('probeCheckIncluded'),
        group(0, {
          blanking: f32(0, { unit: 'm', description: 'Blanking length' }),
          sampleDistance: f32(4, { unit: 'm', description: 'Sample distance.' }),
          nSamplesPerBeam: probeSamples,
          probeAmplitude: matrix(10, [3, probeSamples], decibels, {
            // Three rows are described even if the status gives another number of beams, in
            // agreement with the matrix dimensions. Samples are scaled by 0.01, except the stored
            // value -32768, which marks a missing one and is read as -Infinity.
            storage: ({ probeCheckData: probe }: WithProbe) =>
              samplesAlong(3, probe.blanking, probe.sampleDistance, probe.nSamplesPerBeam),
            unit: 'dB',
            description:
              'Probe-check amplitude stored in increments of 0.01 dB. This field exists if the probe-check data included bit is set.',
          }),
        }),
      ),
      echosounderData: optional(
        has('echosounderIncluded'),
        group(
          0,
          {
            blanking: f32(0, { unit: 'm', description: 'Blanking length' }),
            binSize: f32(4, { unit: 'm', description: 'Binsize.' }),
            frequency: f32(8, { unit: 'Hz', description: 'Frequency.' }),
            nSamplesPerBeam: echoSamples,
            echoAmplitude: matrix(14, [1, echoSamples], decibels, {
              // One row, as only the center beam is used. A stored -3000 is read as -30 dB, and
              // -32768 as -Infinity, just like in the probe check.
              storage: ({ echosounderData: echo }: WithEcho) =>
                samplesAlong(1, echo.blanking, echo.binSize, echo.nSamplesPerBeam),
              unit: 'dB',
              description:
                'Echosounder amplitude stored in increments of 0.01 dB. This field exists if the echosounder data included bit is set.',
            }),
          },
          { level: 'basic' },
        ),
      ),
      rinkoEcData: optional(
        has('rinkoEcIncluded'),
        group(0, {
          status: i16(0, sensorStatus),
          validity: flags(2, {
            dissolvedOxygenConcentrationValid: bit(0, isValid),
            sampleTemperatureValid: bit(2, isValid),
          }),
          dissolvedOxygenConcentration: f32(4, {
            unit: 'umolar',
            description: 'Dissolved oxygen concentration given in umolar',
          }),
          sampleTemperature: f32(8, { unit: '°C', description: 'Sample temperature given in Celsius' }),
        }),
      ),
      seapointStmsData: optional(
        has('seapointStmsIncluded'),
        group(0, {
          status: i16(0, sensorStatus),
          validity: flags(2, { sSignalValid: bit(0, isValid), rSignalValid: bit(1, isValid) }),
          sSignal: f32(4, { unit: 'FTU', description: 'S signal given in FTU (Formaizin Turbidity Units)' }),
          rSignal: f32(8, {
            unit: 'NTU',
            description: 'R signal given in NTU (Nephelometric Turbidity Units)',
          }),
        }),
      ),
    }).fields,
  },
) {
  /** The names of the velocity rows. */
  get coordinateSystemLabels(): string[] {
    // Passes the limited number of beams, so that there is one label for each velocity row. A
    // record in XYZ coordinates gives X, Y and Z, even if its status says five beams.
    return coordinateAxisLabels(this.id, this.status.coordinateSystem, beams(this));
  }
}
