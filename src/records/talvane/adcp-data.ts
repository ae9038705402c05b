/*
 * Describes record 193 as a table of byte offsets, from which `defineRecord` builds the base
 * class. The entries up to `altitude` sit at fixed places and follow each other closely: the three
 * position axes take 48 to 59, longitude 60 to 67 and latitude 68 to 75, so a changed width would
 * shift everything behind it. The two matrices have no fixed place. They start from the record's
 * own `offsetOfData` and take their dimensions from `perCell`, so they depend on values in the
 * same record. The class adds one getter, which turns the decoded configuration into axis names.
 */
import { coordinateAxisLabels } from '../axis-labels';
import { defineRecord } from '../define-record';
import { bit, bits, blocks, cached, f32, f64, flags, group, matrix, series, u32 } from '../layout';
import { cellFields, cellVelocity, perCell } from './profile';
import { TalvaneRecord } from './talvane-record';
import { waterFields } from './water';

/** A profile of the water's velocity, with the instrument's position and attitude. */
export class AdcpData extends defineRecord(
  TalvaneRecord,
  { className: 'AdcpData', validIds: [193], idLabels: { 193: 'ADCP' } },
  {
    serialNumber: u32(16, 'Instrument serial number from factory.'),
    configuration: cached(
      group(20, {
        coordinateSystem: bits(0, 2, {
          texts: ['Vehicle', 'Beam', 'ENU', 'NED'],
          level: 'basic',
          name: 'coordinateSystem',
          description: [
            'Bit 1-0 (2bits): Coordinate system',
            'b00: VEHICLE',
            'b01: BEAM',
            'b10: ENU',
            'b11: NED',
          ],
        }),
      }),
    ),
    status: cached(
      flags(
        21,
        {
          highTilt: bit(0, 'Tilt > 25 degrees'),
          invalidVelocity: bit(1, 'Invalid velocity'),
          estimatedPosition: bit(
            2,
            'If set, estimated INS position is output. Else the position is as input by user. ',
          ),
          invalidEarthCoordinates: bit(3, 'Invalid latitude and longitude'),
          vehicleVelocityRemovedUsingInsVelocity: bit(
            4,
            'Mode as configured through SETADCP,MODE. If set, vehicle velocity from INS removed',
          ),
          binMapping: bit(6, 'Bin mapping as configured through SETADCP,MAPBINS.'),
          positionInEnu: bit(7, 'If set the position is in ENU, else it is NED.'),
        },
        { level: 'hide' },
      ),
    ),
    ...waterFields(),
    temperature: f32(28, { unit: '°C', description: 'Temperature in water.' }),
    ...cellFields('ADCP'),
    ...series('position', ['X', 'Y', 'Z'], 48, (axis) => ({
      unit: 'm',
      description: `Position ${axis.toLowerCase()} in ENU/NED. Coordinate system follows SETADCP, COORD if NED/ENU is chosen. Else, ENU is used.`,
    })),
    // Seven decimals of a degree are about a centimeter.
    longitude: f64(60, { unit: 'deg', precision: 7, description: '' }),
    latitude: f64(68, { unit: 'deg', precision: 7, description: '' }),
    roll: f32(76, { unit: 'deg', description: 'Euler angles roll.' }),
    pitch: f32(80, { unit: 'deg', description: 'Euler angles pitch.' }),
    heading: f32(84, { unit: 'deg', description: 'Euler angles heading.' }),
    depth: f32(88, { unit: 'm', description: 'Depth below the sea surface, estimated from pressure.' }),
    altitude: f32(92, { unit: 'm', description: 'Height above sea floor as measured by the altimeter.' }),
    ...blocks((record: { readonly offsetOfData: number }) => record.offsetOfData, {
      velocityData: matrix(0, perCell, cellVelocity, {
        level: 'basic',
        unit: 'm/s',
        name: 'vel',
        description: [
          'Array of int16_t. Three elements, X, Y, and Z, per cell. All X-values first, followed by all Y-values, and lastly all Z-values. Coordinate system for the cells is set with SETADCP,COORD.',
          'NC = Number of cells.',
        ],
      }),
      qcData: matrix(
        0,
        perCell,
        flags(0, {
          lowAmplitude: bit(0),
          lowCorrelation: bit(1),
          amplitudeSpike: bit(2),
          beyondSurfaceBottom: bit(3),
          sidelobeInterference: bit(4),
          velocitySpike: bit(5),
        }),
        [
          'Validity in each cell. One element per cell per beam. All X-values first, followed by all Y-values, and lastly all Z-values.',
          'NC = Number of cells.',
        ],
      ),
    }).fields,
  },
) {
  /** The names of the rows of `velocityData`. */
  get coordinateSystemLabels(): string[] {
    // The names depend on the configuration in this very record, so they can differ between
    // records of one stream. The coordinate system is in the lowest two bits of byte 20: a byte of
    // b110 has b10 there, which is ENU. The 3 matches the three velocity elements of a cell. These
    // names don't apply to the `position` members, whose frame is given by `positionInEnu` in
    // `status`.
    return coordinateAxisLabels(this.id, this.configuration.coordinateSystem, 3);
  }
}
