// Workers import this entry, because core/index.ts would load the whole module.
export type { WorkOptions } from './messages';
export { runInWorker } from './run-in-worker';
export { serveWorker } from './serve-worker';
export { openFile } from '../files/open-file';
