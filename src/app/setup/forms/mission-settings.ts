/*
 * Declares the settings of the mission form, with special conversions for sound speed and
 * position. `soundSpeed` and `measuredSoundSpeed` share one parameter: reading 0 turns the flag
 * on, and sending with the flag on writes 0 whatever the number field holds.
 */
import { numberSetting, type Setting, type SettingParameter } from '../settings';
import type { BoundedNumber } from '../bounded-number';

/** The instrument's value for an unknown coordinate. */
export const UNKNOWN_COORDINATE = 9999;

/** An unknown coordinate is not sent, unless the instrument has a coordinate that must be cleared. */
const knownCoordinate = (member: string): Pick<SettingParameter<BoundedNumber>, 'toWire'> => ({
  // `held` is optional, and a missing member counts as unknown. If the field is 9999 and 9999 or
  // nothing is held, the result is undefined. If the field is 9999 but 59.9 is held, 9999 is
  // returned to clear it. A known value is returned as it is.
  toWire: ({ value }, { held }) =>
    value === UNKNOWN_COORDINATE && (held?.[member] ?? UNKNOWN_COORDINATE) === UNKNOWN_COORDINATE
      ? undefined
      : value,
});

const measuredSoundSpeed: Setting<boolean> = {
  label: 'Estimated',
  // There is no `toWire` below, since `soundSpeed` sends this flag as part of its own value.
  initial: () => false,
  parameters: [{ path: 'mission.soundVelocity', fromWire: (wire) => wire === 0 }],
};

export const missionSettings = {
  pressureOffset: numberSetting('mission.pressureOffset', {
    label: 'Local atmospheric pressure',
    unit: 'dBar',
    value: 9.5,
    decimals: 2,
  }),
  declination: numberSetting('mission.declination', {
    label: 'Magnetic declination',
    unit: 'deg',
    value: 0,
    decimals: 2,
  }),
  range: numberSetting('mission.range', { label: 'Maximum range', unit: 'm', value: 50, decimals: 1 }),
  blankingDistance: numberSetting('mission.blankingDistance', {
    label: 'Blanking distance',
    unit: 'm',
    value: 0.1,
    decimals: 2,
  }),
  // The command also accepts 0, which means that the sound speed is measured.
  soundSpeed: numberSetting(
    'mission.soundVelocity',
    { label: 'Sound speed in water', unit: 'm/s', value: 1500, min: 1300, stray: 0, decimals: 1 },
    { toWire: ({ value }, { form }) => (form.measuredSoundSpeed ? 0 : value) },
  ),
  measuredSoundSpeed,
  salinity: numberSetting('mission.salinity', { label: 'Salinity', unit: 'ppt', value: 35, decimals: 1 }),
  initialLatitude: numberSetting(
    'mission.initialLatitude',
    { label: 'Latitude', unit: 'deg', value: UNKNOWN_COORDINATE, decimals: 9 },
    knownCoordinate('initialLatitude'),
  ),
  initialLongitude: numberSetting(
    'mission.initialLongitude',
    { label: 'Longitude', unit: 'deg', value: UNKNOWN_COORDINATE, decimals: 9 },
    knownCoordinate('initialLongitude'),
  ),
};
