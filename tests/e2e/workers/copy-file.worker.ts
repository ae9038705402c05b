/*
 * Serves `copyFile` from a worker and lists the result's buffer for transfer.
 */
import { serveWorker } from '../../../src/core/workers';
import { copyFile } from './copy-file';

serveWorker(copyFile, ({ buffer }) => [buffer]);
