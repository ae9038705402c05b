export {
  convertVelocities,
  labelAt,
  rowLabelsFor,
  velocityLabels,
  type VelocityWish,
} from './convert-velocities';
export { isTransformableDatasetId } from './velocity-record';
