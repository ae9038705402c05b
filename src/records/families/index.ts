// The record classes of all other instrument families, one map for each family.
export { ambrelo2DDataTypes } from './ambrelo2D/data-types';
export { bexlin2DataTypes } from './bexlin2/data-types';
export {
  classicFamily1DataTypes,
  classicFamily2DataTypes,
  classicFamily3DataTypes,
} from './classic/data-types';
export { allProfilerDataTypes } from './combined/data-types';
export { dvlDataTypes } from './dvl/data-types';
export { df5DataTypes } from './format5/data-types';
export { halvestraDataTypes } from './halvestra/data-types';
export { quellaro2DataTypes } from './quellaro2/data-types';
export { uvra2DataTypes } from './uvra2/data-types';
