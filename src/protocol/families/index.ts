/**
 * The commands of the families besides the Talvane. They are large, and the application itself speaks with none of
 * these instruments: import them on demand.
 */
export { profilerCommandCatalog } from './catalog';
export * from './ambrelo2d';
export * from './quellaro2';
export * from './uvra2';
export * from './dvl';
export * from './halvestra';
export * from './bexlin2';
export * from './classic';
