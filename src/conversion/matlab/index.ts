export { writeMatlab } from './write-matlab';
