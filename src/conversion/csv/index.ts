export { TooManyFields } from './fields';
export { writeCsv } from './write-csv';
export { writeZip } from './write-zip';
