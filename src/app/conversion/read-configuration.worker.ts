/*
 * Runs readAndCopy in a worker, which its synchronous file access requires.
 */
import { serveWorker } from '../../core/workers';
import { readAndCopy } from './private-copy';

serveWorker(readAndCopy);
