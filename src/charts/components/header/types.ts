import type { ChartSeriesSpec, SeriesKey } from '../common/types';
import type { Color } from '../../kit';

/** A series in the legend of a header. The series of a heatmap are tabs: exactly one of them is shown. */
export interface LegendSource extends Pick<ChartSeriesSpec, 'label' | 'mapping' | 'color'> {
  isTab: boolean;
  key: SeriesKey;
}

export interface LegendEntry {
  label: string;
  color: Color;
  isTab: boolean;
  key: SeriesKey;
}

export type SeriesVisibility = Readonly<Record<SeriesKey, boolean>>;
