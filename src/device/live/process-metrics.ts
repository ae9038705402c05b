import { PersistedState } from '../link/persisted-state';

const SAMPLE_MS = 1000;

/** Memory in KB. A value that the platform does not provide is -1. */
const unknownMetrics = {
  cpuUsage: { idleWakeupsPerSecond: -1, percentCPUUsage: -1 },
  processMemoryInfo: { private: -1, shared: -1, residentSet: -1 },
  systemMemoryInfo: {
    total: -1,
    free: -1,
    swapTotal: -1,
    swapFree: -1,
    fileBacked: -1,
    purgeable: -1,
  },
  heapStatistics: {
    totalHeapSize: -1,
    totalHeapSizeExecutable: -1,
    totalPhysicalSize: -1,
    totalAvailableSize: -1,
    usedHeapSize: -1,
    heapSizeLimit: -1,
    mallocedMemory: -1,
    peakMallocedMemory: -1,
    doesZapGarbage: false,
  },
  rendererMemoryInfo: { allocated: -1, total: -1 },
};

/** Chromium only provides the size of the page's script heap, in bytes. */
interface HeapInfo {
  readonly totalJSHeapSize: number;
  readonly usedJSHeapSize: number;
  readonly jsHeapSizeLimit: number;
}

/** Measures the resources that the page's process uses, to find leaks. Not used yet. */
export class ProcessMetricsMonitor extends PersistedState<typeof unknownMetrics> {
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    super('ProcessMetricsMonitor', structuredClone(unknownMetrics));
  }

  start(): void {
    this.#timer ??= setInterval(() => this.#sample(), SAMPLE_MS);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #sample(): void {
    const { memory } = performance as Performance & { memory?: HeapInfo };
    if (!memory) return;
    Object.assign(this.getState().heapStatistics.value, {
      totalHeapSize: memory.totalJSHeapSize / 1024,
      usedHeapSize: memory.usedJSHeapSize / 1024,
      heapSizeLimit: memory.jsHeapSizeLimit / 1024,
    });
  }
}

export const processMetrics = new ProcessMetricsMonitor();

/**
 * Not used yet.
 * @param kilobytes shown in the largest unit in which the value is above 1
 */
export function memoryString(kilobytes: number): string {
  if (Number.isNaN(kilobytes)) return '-1';
  const units = ['KB', 'MB', 'GB', 'TB'];
  let value = kilobytes;
  let unit = 0;
  while (value > 1024 && unit < units.length - 1) {
    value /= 1024;
    unit++;
  }
  return `${Math.round(value)} ${units[unit]}`;
}
