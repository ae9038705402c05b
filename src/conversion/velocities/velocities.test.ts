import { describe, expect, it, test } from 'vitest';
import type { ExportColumn, SensorConfigTree } from '../../records';
import { CoordinateSystemOption } from '../conversion-config';
import { convertVelocityColumns, velocityLabels } from './convert-velocity-columns';
import { invert, multiply } from './matrix';
import { rotationMatrix } from './rotation';
import { toSpeedDirection } from './to-speed-direction';
import type { VelocityRecord } from './velocity-record';

const { ORIGINAL, ENU, XYZ, BEAM, SDU } = CoordinateSystemOption;
const level = { heading: 90, pitch: 0, roll: 0 };
const identity = { ROWS: 3, COLS: 3, M11: 1, M12: 0, M13: 0, M21: 0, M22: 1, M23: 0, M31: 0, M32: 0, M33: 1 };
const mixing = { ...identity, M11: 2, M12: 0.5, M31: -1, M33: 4 };
const configOf = (entries: object) => ({ ID: {}, GETCLOCKSTR: {}, ...entries }) as SensorConfigTree;
const velocity = { path: 'velocityData.velocity', name: 'vel' } as ExportColumn;

/** An average velocity record of a profiler. */
const recordIn = (coordinateSystem: string, more: object = {}): VelocityRecord => ({
  id: 22,
  className: 'VelocityDataV3',
  status: { orientation: 'ZUP' },
  beamsCoordsCells: { numberOfBeams: 3, coordinateSystem },
  coordinateSystemLabels: ['Own1', 'Own2', 'Own3'],
  ...level,
  ...more,
});

/** Turns a point of a plane counterclockwise. */
function turned(first: number, second: number, degrees: number): [number, number] {
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  return [first * cos - second * sin, first * sin + second * cos];
}

/** The direction of a beam that leans away from the instrument's vertical axis. */
function beamTo(azimuth: number, lean: number): number[] {
  const [up, outwards] = turned(1, 0, lean);
  return [...turned(outwards, 0, azimuth), up];
}

/** A transfer matrix as the sensor configuration contains it. */
function entryOf(matrix: readonly (readonly number[])[]) {
  const elements = matrix.flatMap((row, i) => row.map((value, j) => [`M${i + 1}${j + 1}`, value]));
  return { ROWS: matrix.length, COLS: matrix.length, ...Object.fromEntries(elements) };
}

const rounded = (rows: readonly (readonly number[])[]) =>
  rows.map((row) => row.map((value) => Math.round(value * 1e9) / 1e9 + 0));

describe('rotationMatrix', () => {
  it.each([
    ['east', level, 3, false, [[1, 0, 0], [0, 1, 0], [0, 0, 1]]],
    ['north', { ...level, heading: 0 }, 3, false, [[0, -1, 0], [1, 0, 0], [0, 0, 1]]],
    ['north, looking down', { ...level, heading: 0 }, 3, true, [[0, 1, 0], [1, 0, 0], [0, 0, -1]]],
    ['north with four beams', { ...level, heading: 0 }, 4, false, [[0, -1, 0, 0], [1, 0, 0, 0], [0, 0, 1, 0], [0, 0, 0, 1]]],
    ['north with two beams, looking down', { ...level, heading: 0 }, 2, true, [[0, 1], [1, 0]]],
    ['east, pitched', { ...level, pitch: 90 }, 3, false, [[0, 0, -1], [0, 1, 0], [1, 0, 0]]],
    ['east, rolled with four beams', { ...level, roll: 90 }, 4, false, [[1, 0, 0, 0], [0, 0, -0.5, -0.5], [0, 1, 0, 0], [0, 1, 0, 0]]],
    ['east, pitched with four beams', { ...level, pitch: 90 }, 4, false, [[0, 0, -0.5, -0.5], [0, 1, 0, 0], [1, 0, 0, 0], [1, 0, 0, 0]]],
  ])('converts velocities of an instrument that heads %s', (_, attitude, beams, isDown, expected) => {
    expect(rounded(rotationMatrix(attitude, beams, isDown))).toEqual(expected);
  }); // prettier-ignore
});

test('speed and direction', () => {
  expect(toSpeedDirection([[1, 0, -1, 0], [0, -1, 0, 0], [5, 6, 7, 8]])).toEqual([
    [1, 1, 1, 0],
    [90, 180, 270, 0],
    [5, 6, 7, 8],
  ]); // prettier-ignore
});

test('a missing velocity has no direction', () => {
  const east = [1, -Infinity, -Infinity, 1, NaN];
  const north = [1, -Infinity, 1, -Infinity, NaN];
  const [speed, direction] = toSpeedDirection([east, north]);
  expect(speed.map(Number.isFinite)).toEqual([true, false, false, false, false]);
  expect(direction).toEqual([45, NaN, NaN, NaN, NaN]);
});

test('a matrix times its inverse is the identity matrix', () => {
  const matrix = [[2, 1, 0, 3], [0, 1, 5, 1], [1, 0, 2, 0], [4, 1, 1, 1]]; // prettier-ignore
  const same = multiply(matrix, invert(matrix));
  same.forEach((row, i) => row.forEach((value, j) => expect(value).toBeCloseTo(i === j ? 1 : 0, 12)));
  expect(() => invert([[1, 2], [2, 4]])).toThrow("Determinant is 0, can't compute inverse."); // prettier-ignore
});

describe('convertVelocityColumns', () => {
  const beams = [[1, 2], [3, 4], [5, 6]]; // prettier-ignore
  const settings = (
    preferredCoordinateSystem: CoordinateSystemOption,
    entries: object = { GETXFAVG: mixing },
  ) => ({
    preferredCoordinateSystem,
    sensorConfig: configOf(entries),
  });

  it('returns the original values after a conversion through every system', () => {
    const tilted = { heading: 33, pitch: 12, roll: -7 };
    const along = (own: string, values: readonly (readonly number[])[], wanted: CoordinateSystemOption) =>
      convertVelocityColumns(values, recordIn(own, tilted), velocity, settings(wanted));
    const earth = along('BEAM', beams, ENU);
    const axes = along('ENU', earth, XYZ);
    expect(rounded(axes)).toEqual(rounded(along('BEAM', beams, XYZ)));
    expect(rounded(axes)).toEqual([[3.5, 6], [3, 4], [19, 22]]); // prettier-ignore
    expect(rounded(along('XYZ', axes, BEAM))).toEqual(beams);
    expect(rounded(along('ENU', earth, BEAM))).toEqual(beams);
    expect(rounded(along('XYZ', axes, ENU))).toEqual(rounded(earth));
  });

  it.each([
    ['the record has the wanted system', recordIn('ENU'), velocity, ENU],
    ['that is wanted', recordIn('BEAM'), velocity, ORIGINAL],
    ['the column holds amplitudes', recordIn('BEAM'), { ...velocity, path: 'velocityData.amplitude' }, ENU],
    ['the record type cannot be converted', recordIn('BEAM', { id: 192 }), velocity, ENU],
  ])('leaves the values as they are when %s', (_, record, column, wanted) => {
    expect(convertVelocityColumns(beams, record, column, settings(wanted))).toBe(beams);
  });

  it('names the rows after their coordinate system', () => {
    expect(velocityLabels(recordIn('BEAM'), velocity, settings(SDU)).slice(0, 3)).toEqual([
      'Speed',
      'Direction',
      'Up',
    ]);
    expect(velocityLabels(recordIn('BEAM'), velocity, settings(ORIGINAL))).toEqual(['Own1', 'Own2', 'Own3']);
  });

  it('needs no transfer matrix to convert East and North to speed and direction', () => {
    expect(convertVelocityColumns([[3], [4], [1]], recordIn('ENU'), velocity, settings(SDU, {}))[0]).toEqual([
      5,
    ]);
  });

  it('finds the same current with the beams of the averages and with those of the bursts', () => {
    const current = [0.8, 0.3, -0.1]; // to the east, to the north and up, in m/s
    const attitude = { heading: 200, pitch: 12, roll: -7 };
    // An instrument that heads east is turned as a vehicle turns: it rolls, raises its bow, then changes its heading.
    const turn = ([x, y, z]: readonly number[]) => {
      const { heading, pitch, roll } = attitude;
      const [y1, z1] = turned(y, z, roll);
      const [x1, z2] = turned(x, z1, pitch);
      return [...turned(x1, y1, 90 - heading), z2];
    };
    const averageBeams = [0, 120, 240].map((azimuth) => beamTo(azimuth, 25));
    const burstBeams = [30, 150, 270].map((azimuth) => beamTo(azimuth, 20));
    const measuredAlong = (directions: readonly (readonly number[])[]) =>
      directions.map(turn).map((beam) => [beam.reduce((sum, part, axis) => sum + part * current[axis], 0)]);
    const average = { GETXFAVG: entryOf(invert(averageBeams)) };
    const burst = { GETXFBURST: entryOf(invert(burstBeams)) };
    const zCell = { GETXFAVGZCELL: { ROWS: 2, COLS: 2, M11: 1, M12: 0, M21: 0, M22: 1 } };
    const found = (id: number, directions: readonly (readonly number[])[], entries: object) => {
      const record = recordIn('BEAM', { ...attitude, id });
      const values = measuredAlong(directions);
      return rounded(convertVelocityColumns(values, record, velocity, settings(ENU, entries))).flat();
    };
    expect(found(22, averageBeams, { ...average, ...burst })).toEqual(current);
    expect(found(21, burstBeams, { ...average, ...burst })).toEqual(current);
    expect(found(21, burstBeams, { ...average, ...burst, ...zCell })).toEqual(current); // only averages have a Z-cell
    expect(found(21, averageBeams, average)).toEqual(current); // some recordings have no matrix for bursts
  });

  it('uses a separate matrix for the first cell of a Z-cell profile', () => {
    const zCell = { ROWS: 2, COLS: 2, M11: 10, M12: 0, M21: 0, M22: 10 };
    const entries = { GETXFAVG: identity, GETXFAVGZCELL: zCell };
    const record = recordIn('BEAM');
    expect(rounded(convertVelocityColumns(beams, record, velocity, settings(XYZ, entries)))).toEqual([[10, 2], [30, 4], [0, 6]]); // prettier-ignore
    expect(rounded(convertVelocityColumns([[1], [3], [5]], record, velocity, settings(XYZ, entries)))).toEqual([[10], [30], [0]]); // prettier-ignore
  });

  it('reads a velocimeter record, which has its attitude in another place', () => {
    const record = {
      id: 200,
      className: 'KorvelDataFormat8',
      status: { numberOfBeams: 3, coordinateSystem: 'BEAM' },
      includedData: { eulerAnglesIncluded: true, velocityIncluded: true },
      eulerAnglesData: level,
    };
    const toEarth = settings(ENU, { READXFVEL: { ...identity, ROWS: 7 } });
    expect(rounded(convertVelocityColumns([[1], [2], [3]], record, velocity, toEarth))).toEqual([
      [1],
      [2],
      [3],
    ]);
    const without = { ...record, includedData: { eulerAnglesIncluded: false, velocityIncluded: true } };
    expect(() => convertVelocityColumns([[1], [2], [3]], without, velocity, toEarth)).toThrow(
      'No AHRS data included',
    );
  });

  it.each([
    ['No transfer matrix in config file', recordIn('BEAM'), {}],
    ['Invalid rotation matrix, expected 2, 3 or 4 rows', recordIn('BEAM'), { GETXFAVG: { ROWS: 5 } }],
    ['Missing pitch, roll or heading. Cannot transform to ENU', recordIn('BEAM', { roll: undefined }), undefined],
    ['Unknown coordinate system', recordIn('na'), undefined],
    ['No GETXFAVG transfer matrix in config file', recordIn('BEAM'), { GETXFAVGZCELL: { ROWS: 2, COLS: 2, M11: 1, M12: 0, M21: 0, M22: 1 } }],
  ])('fails with "%s"', (message, record, entries) => {
    expect(() => convertVelocityColumns(beams, record, velocity, settings(ENU, entries))).toThrow(
      expect.objectContaining({ name: 'VelocityError', message: expect.stringContaining(message) }),
    );
  }); // prettier-ignore
});
