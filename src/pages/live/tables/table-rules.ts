/*
 * Derives one selection rule for each listed record class, with the option of that class's card as
 * its only choice. No rule sets `requiresNoIns`, so INS records don't suspend any.
 */
import { liveCards, type LiveClassName } from '../cards/card-table';
import type { SensorSelectionRule } from '../selection/sensor-selection';

/** In the order of the menu, not of the cards. */
const classNames: readonly LiveClassName[] = [
  'BottomTrackData',
  'WaterTrackData',
  'CurrentProfileData',
  'AdcpData',
  'AltimeterData',
  'InsDataV2',
  'AhrsDataV2',
  'FastPressureData',
  'ImuData',
  'MagnetometerData',
  'SpectrumDataV3',
  'StringData',
];

export const tableRules: readonly SensorSelectionRule[] = classNames.map((counter) => ({
  counter,
  options: [liveCards[counter].option],
}));
