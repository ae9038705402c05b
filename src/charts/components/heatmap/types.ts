import type { ChartXY, HeatmapOptions, HeatmapPalette } from '../../kit';
import type { SchemaDataSet } from './schema-data-set';

/** The cells of one sample, from the first row on. Not finite: no data. */
export type CellColumn = number[] | Float32Array | Float64Array;

/** Entries count as they do in a condition: 0 and empty hide the cell. */
export type MaskColumn = ArrayLike<unknown>;

export interface HeatmapConfig {
  /** Y of the first row and the height of a row, before scaling. */
  yStartStep: { start: number; step: number };
  /** Width of a column of a scrolling heatmap, in X units; the usual distance of the samples when missing. */
  fixedTimestep?: number;
  /**
   * For data in pieces with gaps between them: the index of the first sample of each piece, the first being 0. Such a
   * heatmap is drawn anew for every interval shown.
   */
  gapIndices?: readonly number[];
  /** The finest distance of samples; data in pieces need it. */
  smallestStepX?: number;
  /** Of data in pieces; 2000 when missing. */
  maxColumns?: number;
  /** With more pieces than this in view, those that lie close together are joined. */
  maxGapsInView?: number;
}

/** Keys of the data set: X of the samples, their cells, and which of these to show. */
export interface HeatmapMapping {
  x: string;
  values: string;
  mask?: string;
}

/** What keeps the heatmap of a chart in step with its data. */
export interface HeatmapGrid {
  /** Draws what is new; with `isWhole`, everything again. */
  refresh(isWhole?: boolean): void;
  /** Values were changed in place. */
  update(): void;
  setPalette(palette: HeatmapPalette): void;
  dispose(): void;
}

export interface HeatmapGridInput {
  chart: ChartXY;
  dataset: SchemaDataSet;
  config: HeatmapConfig;
  /** Y of the first row and height of a row, scaled. */
  rowsFrom: { start: number; step: number };
  /** Of the series shown now. */
  mapping(): HeatmapMapping;
  isMaskEnabled(): boolean;
  look(): Pick<HeatmapOptions, 'name' | 'palette' | 'hasCursor'>;
}
