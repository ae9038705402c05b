import type { Ref } from 'vue';
import type { ChartXY } from '../../kit';

export interface ClickedPoint {
  x: number;
  y: number;
}

export interface ClickCallbacks {
  leftClick: (point: ClickedPoint) => void;
  ctrlLeftClick: (point: ClickedPoint) => void;
}

export function bindChartClicks(chart: ChartXY, { leftClick, ctrlLeftClick }: ClickCallbacks): () => void {
  return chart.on('click', ({ x, y, ctrlKey }) => (ctrlKey ? ctrlLeftClick : leftClick)({ x, y }));
}

/** Writes the width of the Y axis, in pixels, to `size` until the chart is disposed. */
export function trackAxisSize(chart: ChartXY, size: Ref<number>): void {
  chart.on('layoutChange', ({ margins }) => (size.value = margins.left));
}
