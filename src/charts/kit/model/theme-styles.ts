import { applyChanges, isSame } from '../options';
import type { ChartTheme } from '../types';

/** What the parts of a chart take from its theme, unless they are told otherwise. */
export const looks = {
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

/** Gives a part the look of another theme wherever it still has that of the one before. */
export function changeLook<Options extends object>(
  options: Options,
  look: (theme: ChartTheme) => Partial<Options>,
  before: ChartTheme,
  now: ChartTheme,
): void {
  const old = look(before);
  const changes = look(now);
  for (const key of Object.keys(old) as (keyof Options)[]) {
    if (!isSame(options[key], old[key])) delete changes[key];
  }
  applyChanges(options, changes);
}
