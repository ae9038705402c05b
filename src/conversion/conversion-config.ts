import { TransformSystem } from '../protocol';
import { ExportLevel } from '../records';

/** The system in which velocities are written. A record may have others, which nobody can ask for. */
export const CoordinateSystemOption = {
  ENU: TransformSystem.ENU,
  XYZ: TransformSystem.XYZ,
  BEAM: TransformSystem.BEAM,
  SDU: TransformSystem.SDU,
  /** That of each record. */
  ORIGINAL: 4,
  VEHICLE: 5,
  UNKNOWN: 6,
} as const;
export type CoordinateSystemOption = (typeof CoordinateSystemOption)[keyof typeof CoordinateSystemOption];

export type OutputFormat = 'CSV' | 'Zip' | 'Matlab';

export interface ConversionConfig {
  /** Columns of this level and higher are written. */
  level: ExportLevel;
  outputFormat: OutputFormat;
  /** Between the fields of a line. */
  delimiter: string;
  /** The record ids to convert; all where the list is empty. */
  validDatasetIds: number[];
  /** Record ids that the scan leaves out. */
  ignoreDatasetIds: number[];
  /** Empty, or the first and the last instant. Records without a time are always converted. */
  dateRange: Date[];
  preferredCoordinateSystem: CoordinateSystemOption;
  /** Adds a table of all columns' units to a zip. */
  includeUnitsFile: boolean;
  /** Numbers with all their digits, in place of a fixed number of decimals. */
  useAllDecimals: boolean;
}

export const defaultConversionConfig: Readonly<ConversionConfig> = {
  level: ExportLevel.basic,
  outputFormat: 'CSV',
  delimiter: ';',
  validDatasetIds: [],
  ignoreDatasetIds: [],
  dateRange: [],
  preferredCoordinateSystem: CoordinateSystemOption.ORIGINAL,
  includeUnitsFile: true,
  useAllDecimals: false,
};
