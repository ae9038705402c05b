import { afterEach, beforeEach } from 'vitest';
import { createRecordingChartKit, replaceChartKit, type RecordingChartKit } from '../../src/charts/kit';

/** Contains the charts of the current test. */
export let kit: RecordingChartKit;

/** Makes all tests of a file record their charts instead of drawing them. Each test gets a new `kit`. */
export function recordCharts(size?: { width: number; height: number }): void {
  beforeEach(() => {
    kit = createRecordingChartKit(size);
    replaceChartKit(kit);
  });
  afterEach(() => replaceChartKit(undefined));
}
