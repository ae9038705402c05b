import type { LegendOptions } from '../../kit';

/** Height in pixels of the space above the plot for a legend that must not cover the lines. */
export const LEGEND_HEIGHT = 24;

export const legendAbovePlot = {
  direction: 'horizontal',
  position: { x: 0, y: 100 },
} satisfies Partial<LegendOptions>;
