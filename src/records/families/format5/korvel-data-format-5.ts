/*
 * Lays out the current profile records with the ids 85 and 86. The fixed fields reach to byte 184;
 * after them come five blocks whose start is read from offsetOfData and whose sizes follow from
 * the numbers of beams and cells in beamsCoordsCells. The blocks follow each other without gaps,
 * so their order in the code must be their order in the record. Velocities are scaled by a factor
 * from the same record. For storage, each block has a function that derives its dimensions from a
 * record, and the velocities take the names of their rows from coordinateSystemLabels.
 */
import { coordinateAxisLabels } from '../../axis-labels';
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { bit, bits, blocks, cached, f32, flags, group, i16, list, matrix, u16, u32, u8 } from '../../layout';
import { firstWakeUpStates } from '../../wake-up';
import {
  autoOrientation,
  cellQuality,
  includedBlocks,
  instrumentConfig,
  measurementNotFinished,
} from '../shared/averaged-profile';
import { beamLabels, elementsFrom } from '../shared/dimensions';
import { tagErrors } from '../shared/data-errors';
import { dateAndTime } from '../shared/date-and-time';
import { beams, cells, perBeamAndCell, type Profile } from '../shared/profile';

/**
 * Text for the descriptions of both wake-up states. It doesn't decode anything: the names come
 * from firstWakeUpStates, and each field is four bits wide, so codes above 3 can occur that this
 * list doesn't mention.
 */
const wakeUpCodes = ['00 = bad power', '01 = power applied', '10 = break', '11 = RTC alarm'];

// Storage schemas always reserve the cells of the longest profile.
const storedCells = 450;
/**
 * Storage of the blocks with one value per cell. The blanking distance of the given record is the
 * start of the cell axis, so 0.25 m gives an axis of 450 elements that starts at 0.25. The number
 * of cells in the record plays no part: one with two cells gets the same length.
 */
const alongCells = ({ blanking }: { readonly blanking: number }) => ({
  lengths: [storedCells],
  ...elementsFrom(blanking, 0.05, storedCells),
});
/**
 * Storage of the blocks with a row for each beam. The lengths have to come after the spread,
 * because alongCells already sets them to the cells alone; two beams turn [450] into [2, 450]. The
 * number of beams is that of the record passed in, so the schema fits records with the same
 * number.
 */
const alongBeamsAndCells = (record: Profile & { readonly blanking: number }) => ({
  ...alongCells(record),
  lengths: [beams(record), storedCells],
  beamLabels: beamLabels(beams(record)),
});

/**
 * Shared by altimeterDistance and the distances of the three beams, so that their descriptions
 * agree.
 */
const leadingEdgeDistance = 'Distance to surface from Leading Edge algorithm';
/**
 * Shared by the four quality fields. As the text says, a rejected result has 0 in both fields.
 * None of them declares a missing value, so a distance of 0 has to be read together with its
 * quality.
 */
const leadingEdgeQuality =
  'Result of LE algorithm. When quality is deemed too low according to instrument specific limits. Distance and Quality set to 0.';
/**
 * Makes the distance of one beam. Each distance takes four bytes and the quality after it two, so
 * the pairs are six bytes apart: distances at 166, 172 and 178, qualities at 170, 176 and 182.
 * altimeterDistance isn't made here, as it sets no precision.
 */
const beamDistance = (offset: number) =>
  f32(offset, { level: 'basic', unit: 'm', precision: 2, description: leadingEdgeDistance });

/** A current profile, of one burst or averaged. Exports use the name of this class. */
export class KorvelDataFormat5 extends defineRecord(
  HeaderedRecord,
  { className: 'KorvelDataFormat5', validIds: [86, 85], idLabels: { 85: 'Burst DF5', 86: 'Average DF5' } },
  {
    version: u8(0, 'Version number of this Data Record Definition.'),
    instrumentType: u8(1, 'Type of instrument.'),
    offsetOfData: u16(2, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of record to start of data fields.',
    }),
    instrumentConfig: group(4, instrumentConfig, { level: 'hide' }),
    includedData: cached(flags(6, includedBlocks, { level: 'hide' })),
    serialNumber: u32(10, { level: 'basic', description: 'Instrument serial number from factory.' }),
    ...dateAndTime(14),
    soundSpeed: f32(22, {
      level: 'basic',
      unit: 'm/s',
      precision: 2,
      description: 'Configured or measured sound velocity.',
    }),
    temperature: f32(26, {
      level: 'basic',
      unit: '°C',
      precision: 2,
      description: 'Reading from the temperature sensor.',
    }),
    pressure: f32(30, { level: 'basic', unit: 'dBar', precision: 3, description: 'Pressure measurement.' }),
    heading: f32(34, { level: 'basic', unit: 'deg', precision: 2, description: 'Heading measurement' }),
    pitch: f32(38, { level: 'basic', unit: 'deg', precision: 2, description: 'Pitch measurement' }),
    roll: f32(42, { level: 'basic', unit: 'deg', precision: 2, description: 'Roll measurement' }),
    stdDevData: group(
      46,
      {
        pressure: f32(0, { unit: 'dBar', description: 'Standard deviation on pressure data' }),
        heading: f32(4, { unit: 'deg', description: 'Standard deviation on heading data' }),
        pitch: f32(8, { unit: 'deg', description: 'Standard deviation on pitch data' }),
        roll: f32(12, { unit: 'deg', description: 'Standard deviation on roll data' }),
      },
      { level: 'basic', precision: 2 },
    ),
    beamsCoordsCells: cached(
      group(
        62,
        {
          numberOfBeams: u8(0, { name: 'nBeams', description: 'Number of beams used.' }),
          coordinateSystem: u8(1, {
            texts: ['ENU', 'XYZ', 'BEAM'],
            name: 'coordinateSystem',
            description: ['Coordinate system:', 'b00 = ENU', 'b01 = XYZ', 'b10 = BEAM', 'b11 = not used'],
          }),
          numberOfCells: u16(2, { name: 'nCells', description: 'The number of cells' }),
        },
        { level: 'basic' },
      ),
    ),
    cellSize: f32(66, { level: 'basic', unit: 'm', precision: 3, description: 'The size of each cell' }),
    blanking: f32(70, { level: 'basic', unit: 'm', precision: 3, description: 'Blanking distance' }),
    nominalCorrelation: u8(74, {
      unit: '%',
      description: 'The nominal correlation for the configured combination of cell size and velocity range',
    }),
    batteryPercentage: u8(75, { unit: '%', description: 'The batttery percentage' }),
    batteryVoltage: f32(76, { level: 'basic', precision: 2, description: 'Battery voltage' }),
    pressureSensorTemperature: f32(80, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the pressure sensor',
    }),
    magnetometerTemperature: f32(84, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the magnetometer',
    }),
    realTimeClockTemperature: f32(88, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the real time clock',
    }),
    magnetometer: group(92, {
      x: i16(0, 'raw X axis value in last measurement interval'),
      y: i16(2, 'raw Y axis value in last measurement interval'),
      z: i16(4, 'raw Z axis value in last measurement interval'),
    }),
    accelerometer: group(98, {
      x: f32(0, 'raw X axis value in last measurement interval'),
      y: f32(4, 'raw Y axis value in last measurement interval'),
      z: f32(8, 'raw Z axis value in last measurement interval'),
    }),
    ambiguityVelocity: f32(110, { unit: 'm/s', description: 'Ambiguity velocity' }),
    velocityScaling: f32(114, 'Scale velocity data to m/s'),
    powerLevel: f32(118, { level: 'hide', unit: 'dB', description: 'Power level' }),
    error: cached(
      flags(
        122,
        {
          dmaFIFOError: bit(0, 'DMA FIFO error'),
          emptyEarlyFIFO: bit(1, 'Empty early FIFO error'),
          emptyLateFIFO: bit(2, 'Empty late FIFO error'),
          dataRetrievalSamplesMissing: bit(3, 'Data retrieval samples missing'),
          measurementNotFinished: bit(4, measurementNotFinished),
          sensorReadFailure: bit(5, 'Sensor read failure'),
          ...tagErrors,
        },
        { level: 'hide' },
      ),
    ),
    status: cached(
      group(124, {
        isAvgdData: bit(0, { level: 'basic', description: 'True if data is average' }),
        activeConfiguration: bit(1, 'True if active configuration'),
        lastMeasLowVoltageSkip: bit(2, 'Last measured low voltage skip'),
        inAir: bit(3, {
          level: 'basic',
          description: [
            'True if instrument is in air.',
            'Masks cells above surface in similar fashion as sidelobe filter, but using along-beam projected distances. (Needs confirming)',
          ],
        }),
        prevWakeUpState: bits(16, 4, {
          texts: firstWakeUpStates,
          level: 'basic',
          description: ['Bit 16-19: Wakeup State', ...wakeUpCodes],
        }),
        autoOrientation,
        orientation: bits(24, 4, {
          texts: { 4: 'UP', 5: 'DOWN', 7: 'AHRS' },
          description: ['Bit 24-27: Orientation', '4: "UP"', '5: "DOWN" ', '7: "AHRS"'],
        }),
        wakeUpState: bits(28, 4, {
          texts: firstWakeUpStates,
          level: 'basic',
          description: ['Bit 28-31: Wakeup State', ...wakeUpCodes],
        }),
      }),
    ),
    avgDepthSpeed: f32(146, {
      level: 'basic',
      unit: 'm/s',
      precision: 3,
      description: 'Average depth speed',
    }),
    avgDepthDirection: f32(150, {
      level: 'basic',
      unit: 'deg',
      precision: 2,
      description: 'Average depth direction',
    }),
    absPressure: f32(154, { level: 'basic', unit: 'dBar', description: 'Absolute pressure measurement..' }),
    numAvgPings: u16(158, { level: 'basic', description: 'The number of pings averaged over' }),
    altimeterDistance: f32(160, { level: 'basic', unit: 'm', description: leadingEdgeDistance }),
    altimeterQuality: u16(164, leadingEdgeQuality),
    altimeterDistanceBeam1: beamDistance(166),
    altimeterQualityBeam1: u16(170, leadingEdgeQuality),
    altimeterDistanceBeam2: beamDistance(172),
    altimeterQualityBeam2: u16(176, leadingEdgeQuality),
    altimeterDistanceBeam3: beamDistance(178),
    altimeterQualityBeam3: u16(182, leadingEdgeQuality),
    // All blocks are always present, whatever `includedData` says.
    ...blocks((record: { readonly offsetOfData: number }) => record.offsetOfData, {
      velocityData: matrix(
        0,
        perBeamAndCell,
        i16(0, {
          // The factor is read through a function because each record carries its own. A stored
          // 1234 with a scaling of 0.001 gives about 1.234 m/s. The missing value is given as the
          // stored integer, before scaling: -32768 comes out as -Infinity, whereas -32767 is the
          // ordinary velocity of about -32.767 m/s.
          times: (record: { readonly velocityScaling: number }) => record.velocityScaling,
          missing: -32768,
        }),
        {
          level: 'basic',
          unit: 'm/s',
          precision: 3,
          name: 'vel',
          description:
            'Each stored increment represents velocityScaling m/s, using the velocity-scaling float value.',
          // The rows of the velocities are beams or axes, depending on the coordinate system, so
          // beamLabels has to stand after the spread to replace the labels from
          // alongBeamsAndCells. Amplitudes and correlations keep those. The parameter type demands
          // coordinateSystemLabels, which the getter at the end of the class supplies.
          storage: (
            record: Profile & { readonly blanking: number; readonly coordinateSystemLabels: string[] },
          ) => ({ ...alongBeamsAndCells(record), beamLabels: record.coordinateSystemLabels }),
        },
      ),
      amplitudeData: matrix(0, perBeamAndCell, u8(0, { times: 0.5 }), {
        level: 'basic',
        unit: 'dB',
        precision: 1,
        name: 'amp',
        description: 'Each increment of the stored value represents 0.5 dB.',
        storage: alongBeamsAndCells,
      }),
      correlationData: matrix(0, perBeamAndCell, u8(0), {
        level: 'basic',
        unit: '%',
        name: 'corr',
        description: '[0 – 100 %]',
        storage: alongBeamsAndCells,
      }),
      percentageGoodData: list(0, cells, u8(0), {
        level: 'basic',
        unit: '%',
        name: 'pgd',
        description: 'Percent Good Estimate per cell',
        storage: alongCells,
      }),
      qualityData: list(0, cells, flags(0, cellQuality), {
        level: 'basic',
        description:
          'Quality mask for each cell. If value is 0, all controls are passed. Otherwise, the masks show why the data is flagged. For more information see the Data Quality Control chapter.',
        storage: alongCells,
      }),
    }).fields,
  },
) {
  /** The names of the rows of `velocityData`. */
  get coordinateSystemLabels(): string[] {
    // Both come from the same cached group. The coordinate system is already a text here: a stored
    // 2 is read as BEAM, by its place in the texts of the field.
    const { coordinateSystem, numberOfBeams } = this.beamsCoordsCells;
    // BEAM with two beams gives Beam1 and Beam2, one label for each row of the matrix.
    return coordinateAxisLabels(this.id, coordinateSystem, numberOfBeams);
  }
}
