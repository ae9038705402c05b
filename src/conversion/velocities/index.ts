export {
  convertVelocityColumns,
  labelAt,
  rowLabelsFor,
  velocityLabels,
  type VelocitySettings,
} from './convert-velocity-columns';
export { isTransformableDatasetId } from './velocity-record';
