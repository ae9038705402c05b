// A front door of its own: a worker's script would otherwise load the whole of core.
export type { WorkOptions } from './messages';
export { runInWorker } from './run-in-worker';
export { serveWorker } from './serve-worker';
export { openFile } from '../files/open-file';
