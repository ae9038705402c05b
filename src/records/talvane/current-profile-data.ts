/*
 * Describes record 192: settings and cell layout at fixed offsets, then three matrices with one
 * column of meaning each, namely velocity, amplitude and correlation. The matrices are placed from
 * the record's `offsetOfData` and share the dimensions from `perCell`. Amplitudes are stored in
 * half decibels and scaled when read, so a stored 97 becomes 48.5 dB. A getter derives the axis
 * names for the velocities from the decoded configuration.
 */
import { coordinateAxisLabels } from '../axis-labels';
import { defineRecord } from '../define-record';
import { bits, blocks, cached, group, i16, matrix, u32, u8 } from '../layout';
import { cellFields, cellVelocity, perCell } from './profile';
import { TalvaneRecord } from './talvane-record';
import { waterFields } from './water';

/** A profile of the water's velocity, with the strength and correlation of the echoes. */
export class CurrentProfileData extends defineRecord(
  TalvaneRecord,
  { className: 'CurrentProfileData', validIds: [192], idLabels: { 192: 'Current Profile' } },
  {
    serialNumber: u32(16, 'Instrument serial number from factory.'),
    configuration: cached(
      group(20, {
        coordinateSystem: bits(0, 2, {
          texts: ['Vehicle', 'Beam'],
          level: 'basic',
          name: 'coordinateSystem',
          description: ['Bit 1-0 (2bits): Coordinate system', 'b00: VEHICLE', 'b01: BEAM'],
        }),
      }),
    ),
    ...waterFields(),
    ...cellFields('current profile'),
    ambiguityVelocity: i16(46, {
      unit: 'm/s',
      description: 'Ambiguity velocity, corrected for sound velocity',
    }),
    ...blocks((record: { readonly offsetOfData: number }) => record.offsetOfData, {
      velocityData: matrix(0, perCell, cellVelocity, {
        level: 'basic',
        unit: 'm/s',
        precision: 3,
        name: 'vel',
        description: [
          'Array of int16_t. Three elements, X, Y, and Z, per cell. All X-values first, followed by all Y-values, and lastly all Z-values. Coordinate system for the cells is set with SETCURPROF,COORD.',
          'NC = Number of cells.',
        ],
      }),
      amplitudeData: matrix(0, perCell, u8(0, { times: 0.5 }), {
        unit: 'dB',
        precision: 1,
        name: 'amp',
        description: [
          'Array of uint8_t. One element per  cell per beam.',
          'NC = Number of cells.',
          'Each increment of the stored value represents 0.5 dB.',
        ],
      }),
      correlationData: matrix(0, perCell, u8(0), {
        unit: '%',
        name: 'corr',
        description: ['Array of uint8_t. One element per cell per beam.', 'NC = Number of cells.'],
      }),
    }).fields,
  },
) {
  /** The names of the rows of `velocityData`. The rows of the other blocks are always the beams. */
  get coordinateSystemLabels(): string[] {
    // Reads the lowest two bits of byte 20, where b00 is Vehicle and b01 is Beam. The id goes
    // along because the ADCP record uses the same helper with its own id. The 3 matches the X, Y
    // and Z elements of each cell.
    return coordinateAxisLabels(this.id, this.configuration.coordinateSystem, 3);
  }
}
