/*
 * Serves readCalibrationFile in the worker that createReader in workers.ts starts.
 */
import { buffersOf, readCalibrationFile } from '../../calibration';
import { serveWorker } from '../../core/workers';

serveWorker(readCalibrationFile, buffersOf);
