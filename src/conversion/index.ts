// Turns recordings into files that other programs read. `convert` and `scan` are the work of a worker each.
export * from './page-side';
export { convert } from './convert';
export { scan } from './scan';
