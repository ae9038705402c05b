import type { Scale } from '../scale';
import type { SeriesPoint, ValueInterval } from '../types';

/** Members of a chart that its series use. */
export interface SeriesOwner {
  /** `hasNewData` is also true if the extent of the visible data changes: by visibility or an offset. */
  redraw(hasNewData: boolean): void;
  remove(series: object): void;
  readonly scales: { x: Scale; y: Scale };
}

/** Members that all kinds of series have for their chart. */
export interface ChartSeries {
  readonly options: { name: string; isVisible: boolean; hasCursor: boolean };
  /** Returns the extent of the finite values along an axis. For Y, only samples whose X is `within` an interval count. */
  extent(direction: 'x' | 'y', within?: ValueInterval): ValueInterval | undefined;
  nearestPoint(position: { x: number; y: number }): SeriesPoint | undefined;
  dispose(): void;
}
