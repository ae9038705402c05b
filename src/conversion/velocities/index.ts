export { convertVelocityColumns, labelAt, rowLabelsFor, velocityLabels } from './convert-velocity-columns';
export type { VelocitySettings } from './transform-velocities';
export { isTransformableDatasetId } from './velocity-record';
