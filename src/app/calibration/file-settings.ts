import { identityMatrix, type Matrix3, type Triple } from '../../calibration';
import { splitConfigLine } from '../../records';

/** Hard and soft iron compensation. */
export interface Iron {
  hardIron: Triple;
  softIron: Matrix3;
}

export const noIron = (): Iron => ({ hardIron: [0, 0, 0], softIron: identityMatrix() });

export function ironOf(hardIron: readonly number[], matrix: readonly number[]): Iron {
  const [a, b, c, d, e, f, g, h, i] = matrix;
  return {
    hardIron: [...hardIron] as Triple,
    softIron: [
      [a, b, c],
      [d, e, f],
      [g, h, i],
    ],
  };
}

/** The settings that determine an instrument's heading. */
export interface CompassSettings {
  /** Mounting offset in degrees. */
  rotXY: number;
  rotXZ: number;
  rotYZ: number;
  iron: Iron;
}

/** The settings in a recording of the instrument that made it. */
export interface FileSettings extends CompassSettings {
  instrumentName: string;
  /** 0 if the file doesn't contain it. */
  serialNumber: number;
}

export const unknownSettings = (): FileSettings => ({
  instrumentName: '',
  serialNumber: 0,
  rotXY: 0,
  rotXZ: 0,
  rotYZ: 0,
  iron: noIron(),
});

/** Parses the instrument's configuration text. Its lines name their values, but are read by position. */
export function parseFileSettings(text: string): FileSettings {
  const lines = text.split('\r\n');
  const fieldsOf = (keyword: string) => {
    const line = lines.find((line) => line.includes(`${keyword},`)) ?? '';
    return splitConfigLine(line).map((field) => field.slice(field.indexOf('=') + 1));
  };
  const numberIn = (fields: readonly string[]) => (at: number) => Number(fields[at]) || 0;

  const identity = fieldsOf('ID');
  const mounting = numberIn(fieldsOf('GETINST'));
  const iron = numberIn(fieldsOf('GETMAGCAL'));
  return {
    instrumentName: identity[1]?.replaceAll('"', '') ?? '',
    serialNumber: numberIn(identity)(2),
    rotXY: mounting(2),
    rotYZ: mounting(3),
    rotXZ: mounting(4),
    iron: ironOf([1, 2, 3].map(iron), [4, 5, 6, 7, 8, 9, 10, 11, 12].map(iron)),
  };
}
