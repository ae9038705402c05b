/*
 * Looks up the element for a chart, throwing on an empty or unmatched id so that its caller gets a
 * real element, and sets a chart's title, empty by default.
 */
import type { Chart3D, ChartXY } from '../../kit';
import { chartTitleFont } from '../../components/themes/page-themes';

/** The element that a chart fills. */
export function findPageElement(chartId: string, notFound = 'Chart target ID not found'): HTMLElement {
  if (!chartId) throw new Error('Chart ID not set');
  const element = document.getElementById(chartId);
  if (!element) throw new Error(notFound);
  return element;
}

export function showTitle(chart: Pick<ChartXY | Chart3D, 'configure'>, text = ''): void {
  chart.configure({ title: { text, fontSize: chartTitleFont.size, marginTop: 0, marginBottom: 0 } });
}
