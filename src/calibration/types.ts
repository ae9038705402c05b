export type Triple = [number, number, number];
export type Matrix3 = [Triple, Triple, Triple];

/** A plain or typed array of numbers. */
export type Column = ArrayLike<number>;

/** Input of a calibration. Times in seconds since 1970, the magnetic field in gauss, angles in degrees. */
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
  /** Initial hard iron, in gauss, and soft iron. Values that are not estimated keep these initial values. */
  hiInit: Triple;
  siInit: Matrix3;
  /** Hard and soft iron that the instrument was using during the recording. Undefined if not known. */
  hiFile?: Triple;
  siFile?: Matrix3;
  /** 0 hard iron, 1 hard and soft iron. */
  calibrationMode: number;
  /** 0 3D, 1 2D (level), 2 automatic: the one that suits the samples. */
  calibrationLevel: number;
  /** The instrument's mounting offset: rotations in the XY, XZ and YZ planes, in degrees. */
  rotXY: number;
  rotXZ: number;
  rotYZ: number;
}

interface CalibrationStatistics {
  /** Share of all directions that the samples cover, in percent. */
  coverage: number;
  /** Strength of the field at each `calTime`, in gauss. */
  norm: Column;
}

export interface CalibrationOutData {
  /** The estimated hard and soft iron. Undefined if there was not enough data. */
  hi?: Triple;
  si?: Matrix3;
  /** Flags, in the order of `calibrationStatusTexts`. */
  status: number[];
  info: string[];
  /** 1 for 2D. */
  estLevel: number;
  stats2D: CalibrationStatistics;
  stats3D: CalibrationStatistics;
  /** The same with the calibration of the file. Undefined if that is not known. */
  stats2DFile?: CalibrationStatistics;
  stats3DFile?: CalibrationStatistics;
  /** The samples that were used, corrected; in 2D also without roll and pitch. */
  magcalX: Column;
  magcalY: Column;
  magcalZ: Column;
  calTime: Column;
  /** Typical heading error in degrees, with the new calibration and with the one of the file. */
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
