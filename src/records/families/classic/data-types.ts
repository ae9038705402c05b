/*
 * Collects the three record classes of the older instruments in a map checked against
 * RecordClassMap.
 */
import type { RecordClassMap } from '../../types';
import { HardwareConfigurationDefault } from './hardware-configuration';
import { HeadConfigurationDefault } from './head-configuration';
import { VelocityData } from './velocity-data';

/** All three families of older instruments have the same records. */
export const classicFamily1DataTypes = {
  HardwareConfigurationDefault,
  HeadConfigurationDefault,
  VelocityData,
} as const satisfies RecordClassMap;

/**
 * An alias, not a copy: the three names refer to the same object.
 */
export const classicFamily2DataTypes = classicFamily1DataTypes;
export const classicFamily3DataTypes = classicFamily1DataTypes;
