/*
 * Checks how memory sizes are rounded to units, and that the monitor samples only between `start`
 * and `stop`, with a fake clock and a stubbed `performance.memory`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { memoryString, ProcessMetricsMonitor } from './process-metrics';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The limit of a unit is exclusive: 1024 stays in KB, while 1025 is divided once and rounded to 1
// MB.
test.each([
  [NaN, '-1'],
  [1024, '1024 KB'],
  [1025, '1 MB'],
  [1_048_577, '1 GB'],
  [1_073_741_825, '1 TB'],
])('%d KB are shown as %s', (kilobytes, expected) => {
  expect(memoryString(kilobytes)).toBe(expected);
});

test('the size of the heap is read once a second until the monitor is stopped', () => {
  vi.useFakeTimers();
  const memory = { totalJSHeapSize: 4096, usedJSHeapSize: 2048, jsHeapSizeLimit: 8192 };
  vi.stubGlobal('performance', { memory });
  const monitor = new ProcessMetricsMonitor();
  const { heapStatistics } = monitor.getState();
  expect(heapStatistics.value.usedHeapSize).toBe(-1);
  monitor.start();
  vi.advanceTimersByTime(1000);
  expect(heapStatistics.value).toMatchObject({ usedHeapSize: 2, heapSizeLimit: 8, mallocedMemory: -1 });
  monitor.stop();
  // Sampling rereads this object, so a timer that still ran would change the value from 2 to 4.
  memory.usedJSHeapSize = 4096;
  vi.advanceTimersByTime(1000);
  expect(heapStatistics.value.usedHeapSize).toBe(2);
});
