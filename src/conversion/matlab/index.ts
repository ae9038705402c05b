export { matlabConverter } from './matlab-converter';
