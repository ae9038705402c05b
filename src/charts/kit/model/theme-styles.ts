import { applyChanges, isSame } from '../options';
import type { ChartTheme } from '../types';

/** The options that each part of a chart takes from its theme, unless the caller has set them. */
export const themeStyles = {
  chart: ({ chartBackground, plotBackground }: ChartTheme) => ({
    background: chartBackground,
    plotBackground,
  }),
  title: ({ fontSize }: ChartTheme) => ({ fontSize: fontSize + 2 }),
  axis: ({ fontSize, axisLine }: ChartTheme) => ({ titleSize: fontSize, line: axisLine }),
  ticks: ({ fontSize, text, axisLine, gridLine }: ChartTheme) => ({
    labelSize: fontSize,
    labelColor: text,
    lineColor: axisLine.color,
    gridColor: gridLine,
  }),
  constantLine: ({ text }: ChartTheme) => ({ stroke: { color: text, width: 1 } }),
  customTick: ({ text }: ChartTheme) => ({ textColor: text }),
  cursor: ({ uiBackground, uiBorder }: ChartTheme) => ({
    tableBackground: uiBackground,
    tableBorder: uiBorder,
  }),
  legend: ({ fontSize }: ChartTheme) => ({ titleSize: fontSize, textSize: fontSize }),
  textBox: ({ fontSize, text }: ChartTheme) => ({ fontSize, color: text }),
  dashboard: ({ chartBackground, splitter }: ChartTheme) => ({ background: chartBackground, splitter }),
  zoomBand: ({ isDark }: ChartTheme) => ({
    fill: isDark ? 'rgba(107, 183, 232, 0.2)' : 'rgba(10, 90, 138, 0.14)',
    stroke: { color: isDark ? '#6bb7e8' : '#0a5a8a', width: 1 },
  }),
};

/** Applies a new theme to the options of a part, except to those that differ from the old theme. */
export function updateThemeStyle<Options extends object>(
  options: Options,
  styleOf: (theme: ChartTheme) => Partial<Options>,
  before: ChartTheme,
  now: ChartTheme,
): void {
  const old = styleOf(before);
  const changes = styleOf(now);
  for (const key of Object.keys(old) as (keyof Options)[]) {
    if (!isSame(options[key], old[key])) delete changes[key];
  }
  applyChanges(options, changes);
}
