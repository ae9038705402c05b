import { afterEach, beforeEach } from 'vitest';
import { createRecordingChartKit, useChartKit, type RecordingChartKit } from '../../src/charts/kit';

/** Holds the charts of the running test. */
export let kit: RecordingChartKit;

/** Has the charts of a file's tests recorded, not drawn: each test's by a new `kit`. */
export function recordCharts(size?: { width: number; height: number }): void {
  beforeEach(() => {
    kit = createRecordingChartKit(size);
    useChartKit(kit);
  });
  afterEach(() => useChartKit(undefined));
}
