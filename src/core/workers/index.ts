// A front door of its own: a worker's script would otherwise load the whole of core.
export { runInWorker } from './run-in-worker';
export { serveWorker } from './serve-worker';
