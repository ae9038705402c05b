export type Triple = [number, number, number];
export type Matrix3 = [Triple, Triple, Triple];

/** A list of numbers, however it is kept. */
export type Column = ArrayLike<number>;

/** Samples that a calibration is made from. Times in seconds since 1970, the field in gauss, angles in degrees. */
export interface CalibrationInData {
  magTime: Column;
  magX: Column;
  magY: Column;
  magZ: Column;
  ahrsTime: Column;
  heading: Column;
  roll: Column;
  pitch: Column;
}

export interface CalibrationConfig {
  /** Hard iron, in gauss, and soft iron to begin with. What isn't estimated stays as it is here. */
  hiInit: Triple;
  siInit: Matrix3;
  /** What the instrument used when the samples were recorded. Left out where nobody knows. */
  hiFile?: Triple;
  siFile?: Matrix3;
  /** 0 hard iron, 1 hard and soft iron. */
  calibrationMode: number;
  /** 0 3D, 1 2D, 2 whichever suits the samples. */
  calibrationLevel: number;
  /** How the instrument is mounted, in degrees. */
  rotXY: number;
  rotXZ: number;
  rotYZ: number;
}

interface CalibrationStatistics {
  /** Share of all directions that the samples touch, in percent. */
  coverage: number;
  /** Strength of the field at each `calTime`, in gauss. */
  norm: Column;
}

export interface CalibrationOutData {
  /** Both are missing where there was too little to estimate them from. */
  hi?: Triple;
  si?: Matrix3;
  /** Flags, in the order of `calibrationStatusTexts`. */
  status: number[];
  info: string[];
  /** 1 for 2D. */
  estLevel: number;
  stats2D: CalibrationStatistics;
  stats3D: CalibrationStatistics;
  /** With the calibration of the file, where that is known. */
  stats2DFile?: CalibrationStatistics;
  stats3DFile?: CalibrationStatistics;
  /** The samples that were used, corrected; seen level in 2D. */
  magcalX: Column;
  magcalY: Column;
  magcalZ: Column;
  calTime: Column;
  /** Typical error of the heading in degrees, with the new calibration and with the one of the file. */
  stdDegError?: number;
  stdDegErrorFile?: number;
}

export const identityMatrix = (): Matrix3 => [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
];

export const calibrationDefaults = (): CalibrationConfig => ({
  hiInit: [0, 0, 0],
  siInit: identityMatrix(),
  hiFile: [0, 0, 0],
  siFile: identityMatrix(),
  calibrationMode: 0,
  calibrationLevel: 2,
  rotXY: 0,
  rotXZ: 0,
  rotYZ: 0,
});
