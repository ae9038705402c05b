/*
 * Reads classic velocity records, whose 30 fixed bytes are followed by the cells: first the
 * velocities of all beams, then the amplitudes. The base class derives the number of cells from
 * the length of the data and numBeams, and indexOf turns a beam and a cell into a position that
 * both getters use. The concrete class for id 33 adds the fixed fields and the bytes of the cells.
 */
import { defineRecord } from '../../define-record';
import { cached, columnOnly, i16, omitFromObject, rawBytes, u16, u8 } from '../../layout';
import { ClassicRecord } from './classic-record';

const fixedBytes = 30;

/** Velocities and amplitudes, beam by beam. The record doesn't contain the number of beams. */
export abstract class ClassicVelocityRecord extends ClassicRecord {
  /**
   * Must be right before cells are read, because the other numbers follow from it: 90 bytes of
   * cells are 10 cells for three beams, but 15 for two.
   */
  numBeams = 3;

  /**
   * Must begin with the first velocity cell, because the getters count from there.
   */
  abstract get rawCellData(): Uint8Array;

  /** Each cell of a beam takes three bytes: two for the velocity and one for the amplitude. */
  get numCells(): number {
    // Rounding down drops the fill byte after an odd number of cells: three cells of three beams
    // take 27 bytes and one to fill, and 28 / 9 gives 3.
    return Math.floor((this.rawData.length - fixedBytes) / (3 * this.numBeams));
  }

  /** Beams and cells count from 1. */
  getVelocityCell(beam: number, cell: number): number {
    // With 10 cells, beam 2 and cell 3 have index 12, so the velocity is in bytes 24 and 25.
    const at = 2 * this.indexOf(beam, cell);
    const { rawCellData } = this;
    return rawCellData[at] + 256 * rawCellData[at + 1];
  }

  getAmplitudeCell(beam: number, cell: number): number {
    // Skips two velocity bytes for each cell of each beam. With three beams and 10 cells that is
    // 60, so index 12 is byte 72.
    return this.rawCellData[2 * this.numBeams * this.numCells + this.indexOf(beam, cell)];
  }

  private indexOf(beam: number, cell: number): number {
    // The negated test also rejects NaN, which fails both comparisons.
    if (!(beam >= 1 && beam <= this.numBeams)) throw new RangeError('Beam number exceed number or beams');
    // Without a complete cell numCells is 0 or less, and every cell number is rejected.
    if (!(cell >= 1 && cell <= this.numCells)) throw new RangeError('Cell number exceed number or beams');
    return (beam - 1) * this.numCells + (cell - 1);
  }
}

/** A byte whose hexadecimal digits are read as a decimal number, up to the first digit above 9. */
const binaryCoded = { convert: (stored: number) => parseInt(stored.toString(16), 10) };
/**
 * A stored 65535 is a full circle: 3600 tenths of a degree, which the division by 10 turns into
 * 360 degrees.
 */
const angle = { convert: (stored: number) => (stored * 3600) / 65_535 / 10 };

/** One measurement. */
export class VelocityData extends defineRecord(
  ClassicVelocityRecord,
  { className: 'VelocityData', validIds: [33], idLabels: { 33: 'Velocity' } },
  {
    minute: u8(0, { ...binaryCoded, description: 'Minutes' }),
    second: u8(1, { ...binaryCoded, description: 'Seconds' }),
    day: u8(2, { ...binaryCoded, description: 'Day' }),
    hour: u8(3, { ...binaryCoded, description: 'Hour' }),
    year: u8(4, { ...binaryCoded, description: 'Year' }),
    month: u8(5, { ...binaryCoded, description: 'Month' }),
    errorCode: u16(6, 'Error code'),
    anaIn1: i16(8, 'Analog input 1'),
    battery: u16(10, { divide: 10, description: 'Battery voltage' }),
    // The word contains one or the other, depending on the instrument.
    anaIn2: i16(12, 'Analog input 2'),
    soundSpeed: u16(12, { divide: 10, description: 'Sound speed' }),
    soundSpeedOrAnaIn2: columnOnly('speed of sound (0.1 m/s) or analog input 2'),
    heading: u16(14, { ...angle, description: 'Compass heading (0.1°)' }),
    pitch: u16(16, { ...angle, description: 'Compass pitch (0.1°)' }),
    roll: u16(18, { ...angle, description: 'Compass roll (0.1°)' }),
    pressure: omitFromObject(rawBytes(20, 5, 'Pressure (0.001 dbar)')),
    pressureMSB: columnOnly({
      type: 'RawBytes',
      description: 'pressure MSB (0.001 dbar) (Pressure = 65536×PressureMSB + PressureLSW)',
    }),
    pressureLWS: columnOnly({
      type: 'RawBytes',
      description: 'pressure MSB (0.001 dbar) (Pressure = 65536×PressureMSB + PressureLSW)',
    }),
    status: cached(u8(21, 'Status code')),
    temperature: u8(24, { divide: 10, description: 'Temperature (0.01 °C)' }),
    rawCellData: omitFromObject(
      rawBytes(fixedBytes, (record: ClassicRecord) => record.rawData.length, [
        'velocity cell 1, beam1 or X or East (mm/s)',
        '...repeated for cells 2 through n',
        'velocity cell 1, beam2 or Y or North (mm/s)',
        '...repeated for cells 2 through n',
        'velocity cell 1, beam3 or Z or Up (mm/s)',
        '...repeated for cells 2 through n',
        'amplitude cell 1, beam1 (counts)',
        '...repeated for cells 2 through n',
        'amplitude cell 1, beam2 (counts)',
        '...repeated for cells 2 through n',
        'amplitude cell 1, beam3 (counts)',
        '...repeated for cells 2 through n',
        'fill byte if number of cells mod 2 is not equal to 0',
      ]),
    ),
  },
) {}
