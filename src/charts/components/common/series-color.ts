import { colorFromInteger, type Color, type DataSet } from '../../kit';
import { seriesColorPalette } from '../themes/component-themes';
import type { ChartSeriesSpec } from './types';

/** Returns the color of a series in its chart, its legend and its statistics. */
export function seriesColor(
  series: Pick<ChartSeriesSpec, 'mapping' | 'color'>,
  position: number,
  dataset?: DataSet,
): Color {
  const { color: column } = series.mapping;
  const first = column === undefined ? undefined : dataset?.readBack()[column]?.[0];
  if (first !== undefined) return colorFromInteger(first);
  return series.color ?? seriesColorPalette[position % seriesColorPalette.length];
}
