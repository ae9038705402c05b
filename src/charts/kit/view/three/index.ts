export { createRenderer } from './create-renderer';
export { ChartScene } from './scene';
