/*
 * Builds the light and the dark chart theme once, when the module loads, and lets `pageChartTheme`
 * choose between these two shared objects. The fonts, padding and colors below are separate
 * constants that neither theme reads, so changing one of them leaves both themes as they are.
 */
import { FONT_FAMILY } from '../../../ui';
import { createChartTheme, type ChartTheme } from '../../kit';

/** Themes of the charts that pages create with the builders. */
export const chartThemeLight = createChartTheme({
  isDark: false,
  fontFamily: FONT_FAMILY,
  chartBackground: '#ffffff',
  plotBackground: '#ffffff',
});

/**
 * Sets the border, axis line, grid and UI colors itself, while the light theme leaves them to
 * `createChartTheme`.
 */
export const chartThemeDark = createChartTheme({
  isDark: true,
  fontFamily: FONT_FAMILY,
  chartBackground: '#2c2c2c',
  plotBackground: '#2c2c2c',
  plotBorder: { color: '#6e6e6e', width: 1 },
  axisLine: { color: '#6e6e6e', width: 2 },
  gridLine: '#555555',
  uiBackground: '#2c2c2c',
});

/**
 * Returns the same object for the same argument, so a change to the result would reach every chart
 * that uses it.
 */
export function pageChartTheme(isDark: boolean): ChartTheme {
  return isDark ? chartThemeDark : chartThemeLight;
}

/** Colors of the first five series, in order. */
export const defaultSeriesColors = ['#ffc107', '#1976d2', '#20ba45', '#f88379', '#ff00ff'] as const;

export const tickLabelFont = { size: 11 };
/** Not used yet. */
export const minorTickLabelFont = { size: 8 };
export const axisTitleFont = { size: 12 };
export const legendFont = { size: 12 };
export const chartTitleFont = { size: 14 };

export const dashboardPadding = { right: 3, left: 3, top: 3, bottom: 3 };

export const tickColorLight = '#000';
export const tickColorDark = '#cbcccd';
export const axisLineColorLight = '#737373';
export const axisLineColorDark = '#737373';
