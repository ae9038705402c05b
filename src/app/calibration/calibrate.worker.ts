/*
 * Serves the compass calibration from a worker, off the page's thread.
 */
import { calibrateCompass } from '../../calibration';
import { serveWorker } from '../../core/workers';

serveWorker(calibrateCompass);
