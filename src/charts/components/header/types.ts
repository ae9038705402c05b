import type { ChartSeriesSpec, SeriesKey } from '../common/types';
import type { Color } from '../../kit';

/** What a header makes its legend of. Of the tabs, the series of a heatmap, exactly one is shown. */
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
