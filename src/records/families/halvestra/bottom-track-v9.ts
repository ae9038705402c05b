/*
 * Describes version 9 of the bottom track record, which has its own full layout instead of
 * extending the base class of version 1. Fixed fields come first; the blocks start at offsetOfData
 * and follow each other in the order of declaration. The first block has no flag, while the others
 * are present if their configuration bit is set. Beam and cell counts from the fixed part give the
 * blocks their sizes, and the small functions before the class turn those counts into dimensions
 * and labels for storage.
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
  group,
  i16,
  i32,
  i8,
  list,
  looseGroup,
  matrix,
  optional,
  physicalBeams,
  powerOfTen,
  u16,
  u32,
  u8,
} from '../../layout';
import { beamLabels, elementsFrom, fourBeams } from '../shared/dimensions';
import { dataErrors } from '../shared/data-errors';
import { dateAndTime } from '../shared/date-and-time';
import { trackStatus } from './track-status';

/**
 * The part of the record that decides where the blocks start and which of them exist. It is
 * written as an interface because the class is itself built from the functions that take it.
 */
interface Contents {
  /**
   * Counted from the start of the record. With a value of 80, the values of unknown meaning start
   * at byte 80, and with two beams the first optional block starts at byte 84.
   */
  readonly offsetOfData: number;
  /**
   * The order of the bits is not the order of the blocks: window data has bit 10 but is stored
   * before amplitude, which has bit 6. Moving a block in the class therefore changes the bytes
   * from which it and its neighbours are read.
   */
  readonly configuration: Readonly<
    Record<
      | 'hasVelocityData'
      | 'hasDistanceData'
      | 'hasWindowData'
      | 'hasAmplitudeData'
      | 'hasCorrelationData'
      | 'hasFomData'
      | 'hasAuxData',
      boolean
    >
  >;
}
/**
 * Makes the predicate for an optional block. The flag's type is taken from Contents, so a
 * misspelled name does not compile, and a new optional block needs its flag added there too.
 */
const has = (flag: keyof Contents['configuration']) => (record: Contents) => record.configuration[flag];

/**
 * The counts that give the blocks their sizes. Unlike version 1, which packs both into one word,
 * this version keeps the beams in a bit field at byte 30 and the cells in a 16-bit number at byte
 * 32.
 */
interface Shape {
  readonly beamsCoords: { readonly numberOfBeams: number };
  readonly numberOfCells: number;
}
/**
 * Asks for beamsCoords alone, so it also serves lists that have no cells. The count has three bits
 * and can be 0 to 7: a byte of (2 << 5) | (1 << 3) gives two beams, with XYZ as the coordinate
 * system.
 */
const beams = (record: Pick<Shape, 'beamsCoords'>) => record.beamsCoords.numberOfBeams;
/**
 * Beams are the outer dimension, so all cells of the first beam are stored before those of the
 * second. Two beams with three cells take six bytes: 200, 2, 3, 4, 5, 6 become the amplitudes
 * [100, 1, 1.5] and [2, 2.5, 3].
 */
const perBeamAndCell = [beams, (record: Shape) => record.numberOfCells] as const;

/**
 * Repeats the function of the same name in the base file because the beam count is found in
 * beamsCoords here. Velocity does not use it, since its labels depend on the coordinate system.
 */
const perBeam = (record: Shape) => ({ dimensions: ['beam', 'time'], beamLabels: beamLabels(beams(record)) });
/**
 * Describes the amplitude and correlation matrices, whose last dimension runs over the cells. The
 * cell size has already been converted to metres: a stored 1500 with three cells passes 0, 1.5 and
 * 3 to elementsFrom. The start is 0, without a blanking distance.
 */
const alongCells = (record: Shape & { readonly cellSize: number }) => ({
  beamLabels: beamLabels(beams(record)),
  ...elementsFrom(0, record.cellSize, record.numberOfCells),
});

/** Four values, one for each beam; always four, even if the instrument has fewer beams. */
const ofFourBeams = (offset: number, value: ReturnType<typeof f32>, description: string, unit?: string) =>
  list(offset, 4, value, { unit, description, storage: fourBeams });

/** Velocity over the seabed, with the measurements from which the instrument calculated it. */
export class DF20BottomTrackV9 extends defineRecord(
  HeaderedRecord,
  { className: 'DF20BottomTrackV9', validIds: [23], version: 9, idLabels: { 23: 'Bottom Track 199' } },
  {
    version: u8(0, { level: 'hide', description: 'Version number of the Data Record Definition.' }),
    offsetOfData: u8(1, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of the record to start of the actual data.',
    }),
    configuration: cached(
      group(2, {
        hasPressureSensor: bit(0, 'Pressure value valid'),
        hasTemperatureSensor: bit(1, 'Temperature value valid'),
        hasCompassSensor: bit(2, 'Compass value valid'),
        hasTiltSensor: bit(3, 'Tilt value valid'),
        hasVelocityData: bit(5, 'Velocity data included'),
        hasAmplitudeData: bit(6, 'Amplitude data included'),
        hasCorrelationData: bit(7, 'Correlation data included'),
        hasDistanceData: bit(8, 'Distance data included'),
        hasFomData: bit(9, 'Figure of merit data included'),
        hasWindowData: bit(10, 'Window data included'),
        hasAuxData: bit(11, 'Auxiliary data included'),
      }),
    ),
    serialNumber: u32(4, { level: 'basic', description: 'Instrument serial number from factory.' }),
    ...dateAndTime(8),
    speedOfSound: u16(16, {
      divide: 10,
      level: 'basic',
      unit: 'm/s',
      description: 'Speed of sound used by the instrument.',
    }),
    temperature: i16(18, {
      divide: 100,
      level: 'basic',
      unit: '°C',
      description: 'Reading from the temperature sensor.',
    }),
    pressure: u32(20, { divide: 1000, level: 'basic', unit: 'dBar', description: 'Pressure' }),
    heading: u16(24, { divide: 100, level: 'basic', unit: 'deg', description: 'Heading' }),
    pitch: i16(26, { divide: 100, level: 'basic', unit: 'deg', description: 'Pitch' }),
    roll: i16(28, { divide: 100, level: 'basic', unit: 'deg', description: 'Roll' }),
    beamsCoords: group(
      30,
      {
        coordinateSystem: bits(3, 2, {
          texts: ['ENU', 'XYZ', 'BEAM'],
          name: 'coordinateSystem',
          description: ['Coordinate system', '00 = ENU', '01 = XYZ', '10 = BEAM', '11 = not used'],
        }),
        numberOfBeams: bits(5, 3, { name: 'nBeams', description: 'Number of beams' }),
      },
      { level: 'basic' },
    ),
    numberOfCells: u16(32, { name: 'nCells', description: 'Number of cells' }),
    cellSize: u16(34, { divide: 1000, level: 'basic', unit: 'm', description: 'Size of each cell' }),
    temperaturePressureSensor: u8(37, {
      // Steps of 0.2 °C from -4 °C, so one byte covers -4 to 47 °C. A stored 60 gives 60 / 5 - 4 =
      // 8 °C.
      convert: (stored) => stored / 5 - 4,
      unit: '°C',
      description: 'Temperature of pressure sensor',
    }),
    batteryVoltage: u16(38, { divide: 10, level: 'basic', unit: 'V', description: 'Battery voltage' }),
    magnetometer: group(40, {
      x: i16(0, 'X axis flux raw value in last measurement interval'),
      y: i16(2, 'Y axis flux raw value in last measurement interval'),
      z: i16(4, 'Z axis flux raw value in last measurement interval'),
    }),
    accelerometer: group(
      46,
      {
        x: i16(0, { divide: 16384, description: 'X axis value in last measurement interval' }),
        y: i16(2, { divide: 16384, description: 'Y axis value in last measurement interval' }),
        z: i16(4, { divide: 16384, description: 'Z axis value in last measurement interval' }),
      },
      { unit: 'g' },
    ),
    ambiguityVelocity: u32(52, {
      // The exponent is the signed byte at 60, read by name although it lies after this field. A
      // stored 70,000 with exponent -4 gives 7 m/s. It does not affect the velocity block, which
      // has a fixed step of 1e-5: there 100,000 is 1 m/s.
      times: (record: { readonly velocityScaling: number }) => powerOfTen(record.velocityScaling),
      unit: 'm/s',
      description: ['Ambiguity velocity', 'Each stored increment represents 10^(velocityScaling) m/s.'],
    }),
    dataSetDescription: physicalBeams(56, {
      description: 'Physical beam used for each of four data sets, counted from 0; -1 is none.',
      storage: fourBeams,
    }),
    transmittedEnergy: u16(58, 'Transmitted energy.'),
    velocityScaling: i8(60, 'Power of ten that scales the ambiguity velocity'),
    powerLevel: i8(61, { unit: 'dB', description: 'Configured power level' }),
    magnetometerTemperature: i16(62, {
      divide: 1000,
      unit: '°C',
      description: 'Magnetometer temperature reading.',
    }),
    realTimeClockTemperature: i16(64, {
      divide: 100,
      unit: '°C',
      description: 'Real Time Clock temperature reading.',
    }),
    error: cached(group(66, dataErrors, { bytes: 4 })),
    status: cached(
      group(
        70,
        {
          ...trackStatus,
          blankingDistanceScaling: bit(1, 'Blanking distance is scaled in cm'),
          imuGyroClip: bit(4, 'Gyro out of range'),
          imuMagClip: bit(3, 'Magnetometer out of range'),
          imuAccelerometerClip: bit(2, 'Accelerometer out of range'),
        },
        { level: 'basic' },
      ),
    ),
    ensembleCounter: u32(74, { level: 'basic', description: 'Counts the number of ensembles' }),
    ...blocks((record: Contents) => record.offsetOfData, {
      unknownData: list(0, beams, u16(0), {
        level: 'hide',
        description: 'One value of each beam, whose meaning is not known',
        storage: perBeam,
      }),
      velocityData: optional(
        has('hasVelocityData'),
        list(0, beams, i32(0, { times: 1e-5 }), {
          level: 'basic',
          unit: 'm/s',
          name: 'vel',
          description: 'Velocity of each beam',
          // The labels come from the getter at the end of the class, because the values can be
          // components along ENU or XYZ axes. There is still one value for each beam counted in
          // beamsCoords.
          storage: (record: { readonly coordinateSystemLabels: string[] }) => ({
            dimensions: ['beam', 'time'],
            beamLabels: record.coordinateSystemLabels,
          }),
        }),
      ),
      distanceData: optional(
        has('hasDistanceData'),
        list(0, beams, u32(0, { times: 0.001 }), {
          level: 'basic',
          unit: 'm',
          description: 'Distance of each beam',
          storage: perBeam,
        }),
      ),
      windowData: optional(
        has('hasWindowData'),
        list(
          0,
          beams,
          group(0, {
            start: u16(0),
            end: u16(2),
            windowCandidates: u16(4),
            TxPulseLength: u16(6, { divide: 100 }),
            lengthScore: f32(8),
            distanceScore: f32(12),
            correlationScore: f32(16),
            totalScore: f32(20),
          }),
          { description: 'Window of each beam in which the bottom was found', storage: perBeam },
        ),
      ),
      amplitudeData: optional(
        has('hasAmplitudeData'),
        matrix(0, perBeamAndCell, u8(0, { times: 0.5 }), {
          unit: 'dB',
          name: 'amp',
          description: 'Amplitude of each beam and cell',
          storage: alongCells,
        }),
      ),
      correlationData: optional(
        has('hasCorrelationData'),
        matrix(0, perBeamAndCell, u8(0, { times: 0.02 }), {
          unit: 'Bel',
          name: 'corr',
          description: 'Correlation of each beam and cell',
          storage: alongCells,
        }),
      ),
      fomData: optional(
        has('hasFomData'),
        list(0, beams, i16(0), { description: 'Figure of merit of each beam', storage: perBeam }),
      ),
      btAux: optional(
        has('hasAuxData'),
        looseGroup(0, {
          noiseFloor: ofFourBeams(0, f32(0), 'Noise floor of each beam'),
          filterDepth: ofFourBeams(16, f32(0), 'Filter depth of each beam', 'm'),
          filteredVelocity: ofFourBeams(
            32,
            i16(0, { times: 0.001 }),
            'Filtered velocity of each beam',
            'm/s',
          ),
          detectionBits: ofFourBeams(40, u16(0), 'Detection bits of each beam'),
          waterTrackVelocity: ofFourBeams(
            48,
            i16(0, { times: 0.001 }),
            'Water track velocity of each beam',
            'm/s',
          ),
          absorptionCoefficient: f32(56, 'Absorption coefficient'),
          transducerDiameter: ofFourBeams(60, f32(0), 'Transducer diameter of each beam', 'm'),
          velocityCorrectionFactor: ofFourBeams(76, f32(0), 'Velocity correction factor of each beam'),
          PTPOffsetFromMaster: f32(92, 'Offset of the clock from the PTP master'),
          confidenceValue: ofFourBeams(96, f32(0), 'Confidence value of each beam'),
          D0: ofFourBeams(112, f32(0), 'D0 of each beam'),
          predictionError: ofFourBeams(128, f32(0), 'Prediction error of each beam'),
          S_sm: list(144, 4, f32(0), {
            name: 'btAuxSSm',
            description: 'S_sm of each beam',
            storage: fourBeams,
          }),
        }),
      ),
    }).fields,
  },
) {
  /**
   * Needed for storing velocityData. The class extends HeaderedRecord directly, so it does not
   * inherit the getter of the same name from the base of version 1, and a change to one has to be
   * considered for the other.
   */
  get coordinateSystemLabels(): string[] {
    const { coordinateSystem, numberOfBeams } = this.beamsCoords;
    return coordinateAxisLabels(this.id, coordinateSystem, numberOfBeams);
  }
}
