export { TooManyFields } from './fields';
export { csvConverter } from './csv-converter';
export { csvZipConverter } from './csv-zip-converter';
