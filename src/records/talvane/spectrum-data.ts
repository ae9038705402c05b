/*
 * Describes the layout of an amplitude spectrum record, from which the class gets its members. The
 * entries before byte 76 are read at fixed offsets of the data, while the spectrum follows at the
 * position that offsetOfData gives. Some members can't be read on their own: blanking needs
 * status, ambiguityVelocity needs velocityScaling, and the spectrum needs configuration and
 * beamsAndBins. The word at byte 14 counts tenths of a millisecond and serves several members, so
 * a stored 5678 gives a dateTime that ends in 567 ms and 800 in microSeconds.
 */
import { defineRecord } from '../define-record';
import {
  bit,
  bits,
  cached,
  calendarTime,
  f32,
  flags,
  fromOffsetOfData,
  group,
  i16,
  i8,
  matrix,
  optional,
  physicalBeams,
  powerOfTen,
  u16,
  u32,
  u8,
} from '../layout';
import { wakeUpStates } from '../wake-up';
import { TalvaneRecordRoot } from './talvane-record';

/**
 * What the dimensions of frequencyData are computed from. The matrix has a row for each beam and a
 * column for each bin, so both counts must be readable before a value can be located.
 */
interface SpectrumShape {
  /**
   * Both counts share the 16-bit word at byte 30: the upper 3 bits hold the beams, up to 7, and
   * the lower 13 bits the bins, up to 8191. Two beams with two bins are stored as 2 x 8192 + 2 =
   * 16386.
   */
  readonly beamsAndBins: { readonly numberOfBeams: number; readonly numberOfBins: number };
}

/**
 * An amplitude spectrum for each beam, with a different header than other records. It has no columns, so it isn't
 * exported.
 */
export class SpectrumDataV3 extends defineRecord(
  TalvaneRecordRoot,
  { className: 'SpectrumDataV3', validIds: [32], idLabels: { 32: 'Spectrum' } },
  {
    version: u8(0),
    offsetOfData: u8(1),
    configuration: cached(
      flags(2, {
        hasPressureSensor: bit(0),
        hasTemperatureSensor: bit(1),
        hasCompassSensor: bit(2),
        hasTiltSensor: bit(3),
        hasSpectrumData: bit(15),
      }),
    ),
    serialNumber: u32(4),
    year: u8(8),
    dateTime: calendarTime(8),
    month: u8(9),
    day: u8(10),
    hour: u8(11),
    minutes: u8(12),
    seconds: u8(13),
    microSeconds100: u16(14),
    // The part of the time below a millisecond, which a date cannot contain.
    microSeconds: u16(14, { convert: (stored) => (stored % 10) * 100 }),
    speedOfSound: u16(16, { divide: 10 }),
    temperature: i16(18, { divide: 100 }),
    pressure: u32(20, { divide: 1000 }),
    heading: u16(24, { divide: 100 }),
    pitch: i16(26, { divide: 100 }),
    roll: i16(28, { divide: 100 }),
    beamsAndBins: group(30, { numberOfBeams: bits(13, 3), numberOfBins: bits(0, 13) }),
    cellSize: u16(32, { divide: 1000 }),
    blanking: u16(34, {
      // The divisor depends on bit 1 of the status: a stored 150 is 1.5 m if the bit is set and
      // 0.15 m if not. Reading this member therefore reads the status at byte 68 too, and fails on
      // a record that ends before byte 72, although its own two bytes are there.
      divide: (record: { readonly status: { readonly blankingDistanceScalingInCm: boolean } }) =>
        record.status.blankingDistanceScalingInCm ? 100 : 1000,
    }),
    nominalCorrelation: u8(36),
    temperaturePressureSensor: u8(37, { convert: (stored) => stored / 5 - 4 }),
    batteryVoltage: u16(38, { divide: 10 }),
    magnetometer: group(40, { x: i16(0), y: i16(2), z: i16(4) }),
    accelerometer: group(46, {
      x: i16(0, { divide: 16384 }),
      y: i16(2, { divide: 16384 }),
      z: i16(4, { divide: 16384 }),
    }),
    ambiguityVelocity: u16(52, {
      // The exponent is the signed byte at 58, so that the unsigned word can also stand for
      // fractions. With a scaling of -3, a stored 5000 becomes 5.
      times: (record: { readonly velocityScaling: number }) => powerOfTen(record.velocityScaling),
    }),
    dataSetDescription: physicalBeams(54),
    transmittedEnergy: u16(56),
    velocityScaling: i8(58),
    powerLevel: i8(59),
    magnetometerTemperature: i16(60, { divide: 1000 }),
    realTimeClockTemperature: i16(62, { divide: 100 }),
    error: cached(
      flags(64, {
        dataRetrievalFIFOError: bit(0),
        dataRetrievalOverflow: bit(1),
        dataRetrievalUnderrun: bit(2),
        dataRetrievalSamplesMissing: bit(3),
        measurementNotFinished: bit(4),
        sensorReadFailure: bit(5),
        tagErrorBeam1InPhase: bit(8),
        tagErrorBeam1QuadraturePhase: bit(9),
        tagErrorBeam2InPhase: bit(10),
        tagErrorBeam2QuadraturePhase: bit(11),
        tagErrorBeam3InPhase: bit(12),
        tagErrorBeam3QuadraturePhase: bit(13),
        tagErrorBeam4InPhase: bit(14),
        tagErrorBeam4QuadraturePhase: bit(15),
      }),
    ),
    statusExtended: flags(66, {
      procIdle3: bit(0),
      procIdle6: bit(1),
      procIdle12: bit(2),
      externalSoundVelocityProbe: bit(3),
      externalHeadingPitchRollPosition: bit(4),
      externalHeading: bit(5),
      externalPitchRoll: bit(6),
      ethernetPoweredSystem: bit(7),
      fileSystemFlush: bit(13),
      internalProcessing: bit(14),
      hasExtendedStatus: bit(15),
    }),
    status: cached(
      group(68, {
        wakeUpState: bits(28, 4, { texts: wakeUpStates }),
        orientation: bits(25, 3, {
          texts: { 0: 'XUP', 1: 'XDOWN', 2: 'YUP', 3: 'YDOWN', 4: 'ZUP', 5: 'ZDOWN', 7: 'AHRS' },
        }),
        autoOrientation: bits(22, 3, { texts: { 0: 'Fixed', 1: 'Auto', 3: 'AHRS3D' } }),
        blankingDistanceScalingInCm: bit(1),
        echosounderFrequencyBin: bits(5, 5),
        boostRunning: bit(10),
        telemetryData: bit(11),
        echosounderIndex: bits(12, 4),
        activeConfiguration: bit(16),
        lastMeasSkippedDueToLowVoltage: bit(17),
        previousWakeupState: bits(18, 4, { texts: wakeUpStates }),
      }),
    ),
    ensembleCounter: u32(72),
    ...fromOffsetOfData({
      spectrumData: optional(
        (record: { readonly configuration: { readonly hasSpectrumData: boolean } }) =>
          record.configuration.hasSpectrumData,
        group(0, {
          startFrequency: f32(0),
          stepFrequency: f32(4),
          frequencyData: matrix(
            64,
            [
              (record: SpectrumShape) => record.beamsAndBins.numberOfBeams,
              (record: SpectrumShape) => record.beamsAndBins.numberOfBins,
            ],
            i16(0, { times: 0.01, missing: -32768 }),
          ),
        }),
      ),
    }),
  },
) {}
