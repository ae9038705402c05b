/*
 * Defines the light and the dark stock theme and builds other themes on top of them. Both take
 * font and data colors from one shared object, so an edit there changes both.
 */
import { applyDefaults } from './options';
import type { ChartTheme } from './types';

/**
 * The themes hold the same `dataColors` array, not copies, so changing it in place would affect
 * them all.
 */
const shared = {
  fontFamily: 'system-ui, "Segoe UI", "Noto Sans", Roboto, Helvetica, sans-serif',
  fontSize: 12,
  dataColors: ['#2f7ed8', '#e4572e', '#3a9d5d', '#b0539e', '#e0a100', '#17a2b8', '#7a6ff0', '#8d6e4f'],
};

/** The stock themes, in the colors of the application. */
export const stockThemeLight: ChartTheme = {
  ...shared,
  isDark: false,
  chartBackground: '#ffffff',
  plotBackground: null,
  plotBorder: null,
  text: '#17212b',
  axisLine: { color: '#a9b5bf', width: 1 },
  gridLine: '#d0d9e0',
  uiBackground: '#ffffff',
  uiBorder: '#c3ccd4',
  splitter: '#d9e0e6',
};

export const stockThemeDark: ChartTheme = {
  ...shared,
  isDark: true,
  chartBackground: '#172029',
  plotBackground: null,
  plotBorder: null,
  text: '#e4ebf1',
  axisLine: { color: '#52616f', width: 1 },
  gridLine: '#3a4855',
  uiBackground: '#0e141a',
  uiBorder: '#52616f',
  splitter: '#2a3642',
};

/** Returns the light or the dark stock theme, overridden by the given options. */
export function createChartTheme(options: Partial<ChartTheme> & { isDark: boolean }): ChartTheme {
  // Works on a copy, so the stock themes keep their values. An option such as `axisLine` is
  // replaced as a whole and not merged, so it needs both color and width.
  return applyDefaults(options.isDark ? stockThemeDark : stockThemeLight, options);
}
