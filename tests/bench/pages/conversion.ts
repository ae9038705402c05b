// Runs in the page of the benchmark `conversion-browser`.
import { defaultConversionConfig, type OutputFormat } from '../../../src/conversion';
import { runInWorker } from '../../../src/core/workers';
import type { Task, work } from './conversion.worker';

let createWorker: () => Worker;

function useWorker(program: string): void {
  const address = URL.createObjectURL(new Blob([program], { type: 'text/javascript' }));
  createWorker = () => new Worker(address);
}

/** A list that contains the picked recording `count` times. */
function pickedFiles(count: number): File[] {
  const { files } = document.querySelector('input')!;
  return Array.from({ length: count }, () => files![0]);
}

async function createOutput() {
  const folder = await navigator.storage.getDirectory();
  await folder.removeEntry('output').catch(() => {});
  return folder.getFileHandle('output', { create: true });
}

async function taskOf(kind: Task['kind'], files: File[], outputFormat: OutputFormat): Promise<Task> {
  if (kind !== 'convert') return { kind, files };
  const cfg = {
    ...defaultConversionConfig,
    outputFormat,
    validDatasetIds: outputFormat === 'CSV' ? [130] : [],
  };
  const sensorConfig = { ID: { SN: 0 }, GETCLOCKSTR: {} };
  const output = await createOutput();
  return { kind, request: { files, cfg, sensorConfig, output, idsOfDifferentLength: [] } };
}

/**
 * Returns the milliseconds for the task, the number of progress reports, and the longest time between two
 * frames of the page.
 */
async function measure(kind: Task['kind'], count: number, outputFormat: OutputFormat = 'CSV') {
  const task = await taskOf(kind, pickedFiles(count), outputFormat);
  const start = performance.now();
  let reports = 0;
  let lastFrame = start;
  let longestFrame = 0;
  let isDone = false;
  const frame = (now: number) => {
    longestFrame = Math.max(longestFrame, now - lastFrame);
    lastFrame = now;
    if (!isDone) requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  await runInWorker<typeof work>(createWorker, task, {
    onProgress: () => reports++,
  });
  isDone = true;
  return { ms: performance.now() - start, reports, longestFrame };
}

/**
 * Cancels a running conversion. Returns the milliseconds until it ended, how it ended, and the size of the
 * remaining file.
 */
async function cancel(count: number, outputFormat: OutputFormat) {
  const task = await taskOf('convert', pickedFiles(count), outputFormat);
  const controller = new AbortController();
  let start = 0;
  const onProgress = (fraction: number) => {
    if (fraction < 0.02 || start > 0) return;
    start = performance.now();
    controller.abort();
  };
  const ending = await runInWorker<typeof work>(createWorker, task, {
    onProgress,
    signal: controller.signal,
  }).then(
    () => 'done',
    (error: Error) => error.name,
  );
  const ms = performance.now() - start;
  const folder = await navigator.storage.getDirectory();
  const left = await (await folder.getFileHandle('output')).getFile();
  return { ms, ending, size: left.size };
}

const page = { useWorker, measure, cancel };
export type ConversionPage = typeof page;
Object.assign(window, { page });
