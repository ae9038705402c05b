import { FONT_FAMILY } from '../../../ui';
import { createChartTheme, type ChartTheme, type Color } from '../../kit';

/** The colors of series. A series without its own color gets the color at its position in the list of series. */
export const seriesColorPalette: readonly Color[] = [
  '#3376bd',
  '#ff6361',
  '#ffa600',
  '#bc5090',
  '#58508d',
  '#2ca02c',
  '#ff7c43',
  '#d45087',
  '#1f77b4',
  '#b07aa1',
];

/** Options that are the same in the light and the dark theme of the chart components. */
export const chartComponentThemeBase = {
  fontSize: 14,
  fontFamily: `${FONT_FAMILY}, "Segoe UI", -apple-system, Verdana, Helvetica`,
  dataColors: seriesColorPalette,
  chartBackground: null,
  plotBackground: null,
  plotBorder: null,
} satisfies Partial<ChartTheme>;

export const chartComponentThemeLight = createChartTheme({
  ...chartComponentThemeBase,
  isDark: false,
  text: '#212b31ff',
  axisLine: { color: '#dcdcdcff', width: 1 },
  gridLine: '#dcdcdcff',
  uiBackground: '#ffffffff',
  uiBorder: '#a8a8c7ff',
  splitter: '#dbe3e9ff',
});

export const chartComponentThemeDark = createChartTheme({
  ...chartComponentThemeBase,
  isDark: true,
  text: '#fff',
  axisLine: { color: '#646464ff', width: 1 },
  gridLine: '#4d4d4dff',
  uiBackground: '#161616ff',
  uiBorder: '#ffffff',
  splitter: '#2d2d2dff',
});

export function chartComponentTheme(isDark: boolean): ChartTheme {
  return isDark ? chartComponentThemeDark : chartComponentThemeLight;
}

/** Semi-transparent backgrounds of boxes above a plot. */
export const chartOverlayColors = {
  resultTable: (isDark: boolean): Color => (isDark ? '#161616b3' : '#ffffffb3'),
};
