import { quellaro2DataTypes } from '../quellaro2/data-types';

/** These instruments record what the current profilers do. */
export const uvra2DataTypes = quellaro2DataTypes;
