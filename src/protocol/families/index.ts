/**
 * The commands of all other instrument families. The tables are large, and the application doesn't connect to these
 * instruments, so import them only on demand.
 */
export { profilerCommandCatalog } from './catalog';
export * from './ambrelo2d';
export * from './quellaro2';
export * from './uvra2';
export * from './dvl';
export * from './halvestra';
export * from './bexlin2';
export * from './classic';
