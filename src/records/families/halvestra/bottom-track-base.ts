/*
 * Describes the fields that bottom track records share, on top of the profiler header, and the
 * optional data blocks after them. A flag in the configuration group decides whether a block is
 * present, and offsetOfData says where the first one starts. Velocity and distance follow each
 * other from there, and subclasses continue at beamBlocksEnd. Sizes and labels come from the beam
 * count and coordinate system read from the same record.
 */
import { coordinateAxisLabels } from '../../axis-labels';
import { withFields } from '../../define-record';
import { bit, bits, blocks, cached, group, i32, list, optional, powerOfTen, u16, u32 } from '../../layout';
import { beamLabels } from '../shared/dimensions';
import { beams, type Profile } from '../shared/profile';
import { ProfilerRecordHeader } from '../shared/profiler-record-header';
import { trackStatus } from './track-status';

/**
 * Bit positions within the configuration group at byte 2; a subclass can spread them into a larger
 * group.
 */
export const sensorsAndBlocks = {
  hasPressureSensor: bit(0, 'Pressure value valid'),
  hasTemperatureSensor: bit(1, 'Temperature value valid'),
  hasCompassSensor: bit(2, 'Compass value valid'),
  hasTiltSensor: bit(3, 'Tilt value valid'),
  hasVelocityData: bit(5, 'Velocity data included'),
  hasDistanceData: bit(8, 'Distance data included'),
};

interface Contents {
  readonly configuration: Readonly<Record<'hasVelocityData' | 'hasDistanceData', boolean>>;
}

/**
 * Reads the exponent from the record itself: with velocityScaling -4, a stored 70,000 becomes 7
 * m/s.
 */
const velocityTimes = (record: { readonly velocityScaling: number }) => powerOfTen(record.velocityScaling);

/**
 * A block whose flag is clear takes no space. With three beams velocity fills 12 bytes, so
 * distance starts 12 bytes after offsetOfData, or right at it without velocity.
 */
const beamBlocks = blocks((record: { readonly offsetOfData: number }) => record.offsetOfData, {
  velocityData: optional(
    (record: Contents) => record.configuration.hasVelocityData,
    list(0, beams, i32(0, { times: velocityTimes }), {
      level: 'basic',
      unit: 'm/s',
      name: 'vel',
      description: ['Velocity of each beam', 'Each stored increment represents 10^(velocityScaling) m/s.'],
      // Velocities may be along ENU or XYZ axes, so their labels follow the coordinate system
      // instead of the beams.
      storage: (record: { readonly coordinateSystemLabels: string[] }) => ({
        dimensions: ['beam', 'time'],
        beamLabels: record.coordinateSystemLabels,
      }),
    }),
  ),
  distanceData: optional(
    (record: Contents) => record.configuration.hasDistanceData,
    list(0, beams, i32(0, { times: 0.001 }), {
      level: 'basic',
      unit: 'm',
      description: 'Distance of each beam, stored in mm',
      storage: perBeam,
    }),
  ),
});

/**
 * Must stay a function declaration: beamBlocks above uses it while the module loads, which works
 * through hoisting but would throw for a const.
 */
export function perBeam(record: Profile) {
  return { dimensions: ['beam', 'time'], beamLabels: beamLabels(beams(record)) };
}

/** The place at which subclasses add more blocks. */
export const beamBlocksEnd = beamBlocks.end;

/** The members that all versions of the bottom track record have in common. */
export abstract class BottomTrackRecordBase extends withFields(ProfilerRecordHeader, {
  configuration: cached(group(2, sensorsAndBlocks)),
  beamsCoordsCells: cached(
    group(
      30,
      {
        coordinateSystem: bits(10, 2, {
          texts: ['ENU', 'XYZ', 'BEAM'],
          name: 'coordinateSystem',
          description: ['Coordinate system', '00 = ENU', '01 = XYZ', '10 = BEAM', '11 = not used'],
        }),
        numberOfBeams: bits(12, 4, { name: 'nBeams', description: 'Number of beams' }),
        numberOfCells: bits(0, 10, { name: 'nCells', description: 'Number of cells' }),
      },
      { level: 'basic' },
    ),
  ),
  blanking: u16(34, { divide: 1000, unit: 'm', description: 'Blanking distance, stored in mm' }),
  ambiguityVelocity: u32(52, {
    times: velocityTimes,
    unit: 'm/s',
    description: ['Ambiguity velocity', 'Each stored increment represents 10^(velocityScaling) m/s.'],
  }),
  status: cached(group(70, trackStatus, { level: 'basic' })),
  ...beamBlocks.fields,
}) {
  override get _isAmbiguityVelocity32bit(): boolean {
    return true;
  }

  get coordinateSystemLabels(): string[] {
    // Both come from one packed word: (3 << 12) | (2 << 10) | 20 gives three beams, BEAM and 20
    // cells.
    const { coordinateSystem, numberOfBeams } = this.beamsCoordsCells;
    return coordinateAxisLabels(this.id, coordinateSystem, numberOfBeams);
  }
}
