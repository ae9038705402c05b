import { noInteractions, sharedChartKit, type ChartXY } from '../../kit';
import { chartComponentTheme } from '../themes/component-themes';
import type { XAxisStrategy } from './types';

/** Creates the XY chart that every chart component is based on. The caller disposes the chart. */
export function createChartXY(
  container: HTMLElement,
  isDark: boolean,
  xAxisStrategy: Pick<XAxisStrategy, 'strategy'>,
  disableInteractions = false,
): ChartXY {
  const chart = sharedChartKit().createChartXY(container, { theme: chartComponentTheme(isDark) });
  chart.configure({ padding: { left: 1, right: 0, top: 0, bottom: 0 }, cursorMode: 'all' });
  if (disableInteractions) {
    chart.configure({ interactions: noInteractions });
  } else if (xAxisStrategy.strategy !== 'scrolling') {
    chart.configure({ interactions: { rectangleZoom: 'x', wheelZoom: 'x' } });
  }
  return chart;
}
