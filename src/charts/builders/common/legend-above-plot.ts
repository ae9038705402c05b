import type { LegendOptions } from '../../kit';

/** Pixels to keep free above a plot whose legend must not hide what is drawn. */
export const LEGEND_HEIGHT = 24;

export const legendAbovePlot = {
  direction: 'horizontal',
  position: { x: 0, y: 100 },
} satisfies Partial<LegendOptions>;
