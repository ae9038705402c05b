import { legendFont } from '../../components/themes/page-themes';
import type { ChartTheme, Color, Legend, LegendOptions } from '../../kit';
import { legendAbovePlot } from '../common/legend-above-plot';

/** Maximum number of points that were added one by one: more than an hour of a calibration at 10 points a second. */
export const MAX_SINGLE_POINTS = 50_000;

export const scatterColors = {
  /** White would be invisible on a light background. */
  origin: ({ isDark, axisLine }: ChartTheme): Color => (isDark ? '#ffffff' : axisLine.color),
  originToPoint: '#e00000',
  points: '#00e000',
};

type Lists = readonly ArrayLike<number>[];

/** Converts a single point, given as plain numbers, to columns of one value each. */
export function toColumns(points: readonly number[] | Lists): Lists {
  return isSinglePoint(points) ? points.map((value) => [value]) : points;
}

export function isSinglePoint(points: readonly number[] | Lists): points is readonly number[] {
  return typeof points[0] === 'number';
}

/** Adds a legend for the points. The marks of the origin are not in it. */
export function addScatterLegend(
  chart: { addLegend(options: Partial<LegendOptions>): Legend },
  title: string,
): void {
  chart.addLegend({
    ...legendAbovePlot,
    title,
    titleSize: legendFont.size,
    textSize: legendFont.size,
    margin: 2,
    includes: ({ options }) => !options.name.toLowerCase().includes('origin'),
  });
}
