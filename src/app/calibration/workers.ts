/*
 * Runs file reading and calibration in a separate worker each, and types every request and result
 * after the function that the worker serves. The functions are imported as types only, so this
 * import loads no calibration code.
 */
import type { calibrateCompass, readCalibrationFile } from '../../calibration';
import { runInWorker } from '../../core/workers';

/**
 * The URL stays inside the Worker call, because bundlers find worker files by this pattern.
 */
const createReader = () => new Worker(new URL('./read-file.worker.ts', import.meta.url), { type: 'module' });
const createCalibrator = () =>
  new Worker(new URL('./calibrate.worker.ts', import.meta.url), { type: 'module' });

type Options = {
  signal: AbortSignal;
  onProgress?: (fraction: number) => void;
  transfer?: Transferable[];
};

/** Neither worker has anything to clean up, so they can be ended immediately. */
const TIDY_UP_LIMIT_MS = 0;

export const readFileInWorker = (file: File, options: Options) =>
  runInWorker<typeof readCalibrationFile>(createReader, file, {
    ...options,
    tidyUpLimitMs: TIDY_UP_LIMIT_MS,
  });

export const calibrateInWorker = (request: Parameters<typeof calibrateCompass>[0], options: Options) =>
  runInWorker<typeof calibrateCompass>(createCalibrator, request, {
    ...options,
    tidyUpLimitMs: TIDY_UP_LIMIT_MS,
  });
