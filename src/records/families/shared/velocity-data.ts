/*
 * Decodes records made of the common header and a run of optional blocks. The configuration bits
 * say which blocks are present, and the word at 30 gives the beams and cells that size the
 * profiles. Blocks are declared in the order in which they are stored, beginning at
 * `offsetOfData`, and each follows the present ones before it; that order is not the order of the
 * bits, as AST data (bit 10) precedes raw altimeter data (bit 9). Moving a block or changing its
 * length therefore shifts everything behind it, which is why blocks with unread bytes state their
 * size through `bytes`.
 */
import { coordinateAxisLabels } from '../../axis-labels';
import { defineRecord } from '../../define-record';
import {
  bit,
  bits,
  blocks,
  cached,
  f32,
  group,
  i16,
  list,
  matrix,
  optional,
  powerOfTen,
  u16,
  u32,
  u8,
} from '../../layout';
import { ahrsBlock } from './ahrs-block';
import { elementsFrom } from './dimensions';
import { alongAxesAndCells, alongBeamsAndCells, alongCells, cells, perBeamAndCell } from './profile';
import { ProfilerStatusRecord } from './profiler-status-record';

/**
 * Builds the condition that `optional` asks for: has('hasAstData') returns a function that reads
 * this bit from a given record. The parameter is limited to the keys of `configuration`, so a
 * misspelled flag fails to compile instead of making a block look absent.
 */
const has = (flag: keyof ProfilerStatusRecord['configuration']) => (record: ProfilerStatusRecord) =>
  record.configuration[flag];

/** If the stored count is higher, the record contains only half as many samples, but takes the space of all. */
const maxSampleCount = 2800;
/**
 * Turns 2800 into 2800, but 2801 into 1400 and 5600 into 2800. Both `numRawSamples` and the length
 * of `dataSamples` go through it, so they agree. The length of the block must not: it uses the
 * stored count, so 2801 still takes 14 + 2 × 2801 = 5616 bytes and the next block is found in its
 * place.
 */
const samplesOf = (stored: number) => (stored > maxSampleCount ? Math.floor(stored / 2) : stored);

/**
 * The part of a record needed to place raw altimeter samples along a distance axis.
 */
interface WithSamples {
  /**
   * Already converted to metres, whether the record stores centimetres or millimetres, so it can
   * be combined with the sample distance.
   */
  readonly blanking: number;
  /**
   * The members are optional because the block is missing from records without the raw altimeter
   * bit.
   */
  readonly altimeterRawData: { readonly numRawSamples?: number; readonly samplesDistance?: number };
}

/**
 * Describes the sample axis by the blanking distance, the spacing and the number of samples, with
 * both distances in metres: a stored spacing of 45 is 0.0045 m. The count is the converted one, so
 * the axis is as long as `dataSamples` and not as long as the reserved space. Without the block,
 * spacing and count fall back to 0.
 */
const alongSamples = ({ blanking, altimeterRawData }: WithSamples) => ({
  dimensions: ['time', 'sample'],
  ...elementsFrom(blanking, altimeterRawData.samplesDistance ?? 0, altimeterRawData.numRawSamples ?? 0),
});

/** Velocity profiles, in bursts or averaged, and the altimeter's readings. */
export class VelocityDataV3 extends defineRecord(
  ProfilerStatusRecord,
  {
    className: 'VelocityDataV3',
    validIds: [21, 22, 24, 30, 26, 31],
    idLabels: {
      21: 'Burst Velocity DF3',
      22: 'Average Velocity DF3',
      24: 'Burst (beam 5)',
      26: 'Altimeter Burst Raw',
      30: 'Altimeter DF3',
      31: 'Altimeter Average Raw',
    },
  },
  {
    beamsCoordsCells: cached(
      group(
        30,
        {
          numberOfBeams: bits(12, 4, {
            name: 'nBeams',
            description: [
              'Number of Beams (NB)',
              'Active beams represented as a 4 char string of 1s and 0s.',
            ],
          }),
          coordinateSystem: bits(10, 2, {
            texts: ['ENU', 'XYZ', 'BEAM'],
            name: 'coordinateSystem',
            description: ['Coordinate system', '00 = ENU', '01 = XYZ', '10 = BEAM', '11 = not used'],
          }),
          numberOfCells: bits(0, 10, { name: 'nCells', description: 'Number of Cells (NC).' }),
        },
        { level: 'basic' },
      ),
    ),
    ...blocks((record: ProfilerStatusRecord) => record.offsetOfData, {
      stmData: optional(
        has('hasExternalSensor'),
        group(
          0,
          {
            scattering: f32(0, 'Scattering measured by STM sensor'),
            highRange: f32(4, 'High range measured by STM sensor'),
          },
          { bytes: 24 },
        ),
      ),
      velocityData: optional(
        has('hasVelocityData'),
        matrix(
          0,
          perBeamAndCell,
          i16(0, {
            // The exponent comes from the header, so one factor holds for all velocities of a
            // record but may change with the next record. With -3, a stored 1234 is 1.234 m/s. The
            // lowest 16-bit value, -32768, marks a missing velocity and is not scaled to a speed;
            // -32767 is still a valid reading.
            times: (record: ProfilerStatusRecord) => powerOfTen(record.velocityScaling),
            missing: -32768,
          }),
          {
            level: 'basic',
            unit: 'm/s',
            precision: 3,
            name: 'vel',
            description: [
              'This field exists if the Velocity data included bit of the Config byte is set.',
              'Each stored increment represents 10^(velocityScaling) m/s.',
            ],
            storage: alongAxesAndCells,
          },
        ),
      ),
      amplitudeData: optional(
        has('hasAmplitudeData'),
        matrix(0, perBeamAndCell, u8(0, { times: 0.5 }), {
          level: 'basic',
          unit: 'dB',
          precision: 1,
          name: 'amp',
          description: [
            'This field exists if the amplitude data included bit of the Config byte is set',
            'Each increment of the stored value represents 0.5 dB.',
          ],
          storage: alongBeamsAndCells,
        }),
      ),
      correlationData: optional(
        has('hasCorrelationData'),
        matrix(0, perBeamAndCell, u8(0), {
          level: 'basic',
          unit: '%',
          name: 'corr',
          description: [
            'This field exists if the Correlation data included bit of the Config byte is set',
            '[0 – 100 %]',
          ],
          storage: alongBeamsAndCells,
        }),
      ),
      altimeterData: optional(
        has('hasAltimeterData'),
        group(0, {
          altimeterDistance: f32(0, {
            level: 'basic',
            unit: 'm',
            name: 'altimeterDistance',
            description: 'Distance to surface from Leading Edge algorithm',
          }),
          altimeterQuality: u16(
            4,
            'Result of LE algorithm. When quality is deemed too low according to instrument specific limits both the distance and quality are set to 0.',
          ),
          altimeterStatus: group(6, {
            pitchRollGt5Deg: bit(0, 'Pitch or roll > 5 deg'),
            pitchRollGt10Deg: bit(1, 'Pitch or roll > 10 deg'),
            hasMultiBeamData: bit(2, 'Multi beam data included'),
            numOfAltimeterBeams: bits(3, 4, ['Number of altimeter beams', '0000 0000 0111 1000']),
            powerLevelIndex: bits(7, 3, ['Power level index for current ping', '0000 0011 1000 0000']),
          }),
        }),
      ),
      astData: optional(
        has('hasAstData'),
        group(0, {
          astDistance: f32(0, {
            level: 'basic',
            unit: 'm',
            description: 'Distance to surface from Max Peak/AST algorithm',
          }),
          astQuality: u16(4, {
            divide: 100,
            level: 'basic',
            unit: 'dB',
            description: [
              'Amplitude at which surface is detected with the Max Peak/AST algorithm.',
              'Each stored increment represents 0.01 dB; for example, 8000 represents 80 dB.',
            ],
          }),
          astOffset: i16(6, {
            divide: 10_000,
            unit: 's',
            description: [
              'Offset in step of measurement to velocity measurement',
              'Raw data given in 100 µs',
            ],
          }),
          astPressure: f32(8, {
            level: 'basic',
            unit: 'dBar',
            description: 'Pressure value measured during the AST/altimeter ping',
          }),
        }),
      ),
      altimeterRawData: optional(
        has('hasAltimeterRawData'),
        group(
          0,
          {
            numRawSamples: u32(8, {
              convert: samplesOf,
              description: 'Altimeter Raw Data – Number of Samples',
            }),
            samplesDistance: u16(12, {
              divide: 10_000,
              unit: 'm',
              description: ['Distance between samples', 'Each stored increment represents 0.1 mm.'],
            }),
            dataSamples: list(14, u32(8, { convert: samplesOf }), i16(0, { times: 1 / 256 }), {
              description: [
                'Altimeter Raw Data – Samples',
                'Stored as a signed 16-bit fractional value where each increment represents 1/256.',
              ],
              storage: alongSamples,
            }),
          },
          { level: 'basic', bytes: u32(8, { convert: (stored) => 14 + 2 * stored }) },
        ),
      ),
      ahrsData: optional(has('hasAhrsData'), group(0, ahrsBlock)),
      percentageGoodData: optional(
        has('hasPercentageGoodData'),
        list(0, cells, u8(0), {
          level: 'basic',
          unit: '%',
          name: 'pgd',
          description: [
            'Percent Good Estimate per cell',
            'This field exists if the Percentage Good data is included. For the Halvestra instruments, this will only be relevant for the _avgd.qv3hs file.',
          ],
          storage: alongCells,
        }),
      ),
      stdDevData: optional(
        has('hasStdDevData'),
        group(
          0,
          {
            pitch: i16(0, {
              divide: 100,
              level: 'basic',
              unit: 'deg',
              precision: 2,
              description: ['Standard deviation on pitch data', 'Raw data in 0.01 degrees'],
            }),
            roll: i16(2, {
              divide: 100,
              level: 'basic',
              unit: 'deg',
              precision: 2,
              description: ['Standard deviation on roll data', 'Raw data in 0.01 degrees'],
            }),
            heading: i16(4, {
              divide: 100,
              level: 'basic',
              unit: 'deg',
              precision: 2,
              description: ['Standard deviation on heading data', 'Raw data in 0.01 degrees'],
            }),
            pressure: i16(6, {
              divide: 1000,
              level: 'basic',
              unit: 'bar',
              precision: 3,
              description: ['Standard deviation on pressure data', 'Raw data in 0.001 Bar'],
            }),
          },
          { bytes: 32 },
        ),
      ),
    }).fields,
  },
) {
  /** The names of the rows of `velocityData`. */
  get coordinateSystemLabels(): string[] {
    // Both values come from the word at byte 30, so the names are available even if the record has
    // no velocity block. `coordinateSystem` is the decoded text, and its fourth code, 3, has no
    // text in the list.
    const { coordinateSystem, numberOfBeams } = this.beamsCoordsCells;
    // The id is passed along because the same word can mean different rows: with beam coordinates,
    // id 24 yields the single name CentralBeam. `alongAxesAndCells` uses the result to label the
    // rows of `velocityData`, whereas amplitudes and correlations are labelled by beam in any
    // coordinate system.
    return coordinateAxisLabels(this.id, coordinateSystem, numberOfBeams);
  }
}
