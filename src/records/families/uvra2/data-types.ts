import { quellaro2DataTypes } from '../quellaro2/data-types';

/** These instruments have the same records as the current profilers. */
export const uvra2DataTypes = quellaro2DataTypes;
