/*
 * Runs the export of the log in a worker.
 */
import { serveWorker } from '../workers';
import { exportLogs } from './export-logs';

serveWorker(exportLogs);
