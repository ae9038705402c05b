// Converts recordings to files for other programs. `convert` and `scan` each run in a worker of their own.
export * from './page-side';
export { convert } from './convert';
export { scan } from './scan';
