/*
 * Offers `packFiles` to the page that starts this worker.
 */
import { serveWorker } from '../../core/workers';
import { packFiles } from './pack-files';

serveWorker(packFiles);
