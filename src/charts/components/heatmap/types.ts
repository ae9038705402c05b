import type { ChartXY, HeatmapOptions, HeatmapPalette } from '../../kit';
import type { SchemaDataSet } from './schema-data-set';

/** The cells of one sample, beginning with the first row. A cell without data is not finite. */
export type CellColumn = number[] | Float32Array | Float64Array;

/** An entry that is falsy, such as 0 or an empty text, hides the cell. */
export type MaskColumn = ArrayLike<unknown>;

export interface HeatmapConfig {
  /** Y of the first row and the height of a row, before scaling. */
  yStartStep: { start: number; step: number };
  /** Keeps high values visible when the user zooms out, as amplitudes need it. Otherwise each pixel shows a mean. */
  keepsPeaks?: boolean;
  /** Column width of a scrolling heatmap, in X units. By default, the usual distance between samples. */
  fixedTimestep?: number;
  /**
   * For data with gaps: the index of the first sample of each piece, beginning with 0. Such a heatmap is redrawn for
   * each interval of the X axis.
   */
  gapIndices?: readonly number[];
  /** Smallest distance between samples. Required for data with gaps. */
  smallestStepX?: number;
  /** Maximum number of columns for data with gaps; 2000 by default. */
  maxColumns?: number;
  /** If more pieces than this are visible, neighboring pieces are joined. */
  maxGapsInView?: number;
}

/** Keys of the data set for the X of the samples, their cells, and the mask of the cells. */
export interface HeatmapMapping {
  x: string;
  values: string;
  mask?: string;
}

/** Updates the heatmap of a chart when its data changes. */
export interface HeatmapGrid {
  /** Draws the new samples, or all samples if `isWhole` is true. */
  refresh(isWhole?: boolean): void;
  /** Draws values again that were changed in place. */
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
  /** The mapping of the series that is shown. */
  mapping(): HeatmapMapping;
  isMaskEnabled(): boolean;
  style(): Pick<HeatmapOptions, 'name' | 'palette' | 'keepsPeaks' | 'hasCursor'>;
}
