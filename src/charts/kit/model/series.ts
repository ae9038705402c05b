import type { Scale } from '../scale';
import type { SeriesPoint, ValueInterval } from '../types';

/** What a series asks of its chart. */
export interface SeriesOwner {
  /** `hasNewData` also for what changes the extent of the data: visibility, offsets. */
  redraw(hasNewData: boolean): void;
  remove(series: object): void;
  readonly scales: { x: Scale; y: Scale };
}

/** What a chart asks of each of its series, whatever it draws. */
export interface ChartSeries {
  readonly options: { name: string; isVisible: boolean; hasCursor: boolean };
  /** Finite values along an axis; along Y, only where X lies `within`, if that is given. */
  extent(direction: 'x' | 'y', within?: ValueInterval): ValueInterval | undefined;
  nearestPoint(position: { x: number; y: number }): SeriesPoint | undefined;
  dispose(): void;
}
