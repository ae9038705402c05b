import { LogMap, reportFailure, type LogCode } from '../../core';

interface Drawable {
  createChart(): void;
}

/** Draws one chart, empty or with its data. A failure is reported, and doesn't prevent the page's other charts. */
export function drawChart<Chart extends Drawable>(
  name: string,
  chart: Chart,
  addData?: (chart: Chart) => void,
): Chart {
  const attempt = (work: () => void, code: LogCode, message: string) => {
    try {
      work();
    } catch (error) {
      void reportFailure(error, { code, message });
    }
  };
  attempt(() => chart.createChart(), LogMap.CREATE_CHART_FAILED, `Could not create ${name} chart`);
  if (addData) attempt(() => addData(chart), LogMap.UPDATE_DATA_FAILED, `Could not add ${name} data`);
  return chart;
}
