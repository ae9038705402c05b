import { TransformSystem } from '../protocol';
import { ExportLevel } from '../records';

/**
 * Coordinate system of the written velocities. Records can have VEHICLE and UNKNOWN, but the user can't select them.
 */
export const CoordinateSystemOption = {
  ENU: TransformSystem.ENU,
  XYZ: TransformSystem.XYZ,
  BEAM: TransformSystem.BEAM,
  SDU: TransformSystem.SDU,
  /** The coordinate system of each record. */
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
  /** Separates the fields of a line. */
  delimiter: string;
  /** Record ids to convert. An empty list means all ids. */
  validDatasetIds: number[];
  /** Record ids that the scan leaves out. */
  ignoreDatasetIds: number[];
  /** Empty, or the first and the last time to convert. Records without a time are always converted. */
  dateRange: Date[];
  preferredCoordinateSystem: CoordinateSystemOption;
  /** Adds a table with the units of all columns to a ZIP file. */
  includeUnitsFile: boolean;
  /** Writes numbers with all their digits instead of a fixed number of decimals. */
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
