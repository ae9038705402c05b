/*
 * Keeps dependent settings consistent by pairing a followed value with an adjustment of the form.
 * An adjustment can set off another rule: choosing 'Crawler' turns `wtEnable` off, and that change
 * in turn clears `useWtInIns`. The rules are grouped by tab at the end, so a caller can follow
 * those of one form.
 */
import { isBandwidthLocked } from './bottom-track';
import { createDeclinationModel } from './declination';
import type { SetupStore } from './setup-store';

export type RuledSettings = Pick<SetupStore, 'mission' | 'configuration' | 'hasParameter'>;

/** When the result of `follows` changes, `apply` adjusts other settings. */
interface SettingRule {
  follows(settings: RuledSettings): unknown;
  apply(settings: RuledSettings): void;
}

const declinationOfPosition: SettingRule = {
  // Joins both coordinates into one string, so that a change of either gives a different value to
  // compare.
  follows: ({ mission }) => `${mission.initialLatitude.value} ${mission.initialLongitude.value}`,
  apply({ mission }) {
    const { declinationAt } = createDeclinationModel();
    const declination = declinationAt(mission.initialLatitude.value, mission.initialLongitude.value);
    // Without a result from the model, the present declination stays and the form is not marked as
    // changed.
    if (declination === undefined) return;
    mission.declination.value = declination;
    mission.formChanged = true;
  },
};

const measuredSoundSpeedIsZero: SettingRule = {
  follows: ({ mission }) => mission.measuredSoundSpeed,
  apply({ mission: { measuredSoundSpeed, soundSpeed } }) {
    if (measuredSoundSpeed) soundSpeed.value = 0;
    else if (soundSpeed.value === 0) soundSpeed.value = 1500;
  },
};

const navigationSettingsNeedNavigationMode: SettingRule = {
  follows: ({ configuration }) => configuration.instrumentMode,
  apply({ configuration }) {
    configuration.insFormEnable = configuration.instrumentMode === 'Navigation';
  },
};

const fastPressureStreamsWhileEnabled: SettingRule = {
  follows: ({ configuration }) => configuration.fastPressureEnable,
  apply({ configuration }) {
    // Works in one direction: enabling fast pressure again does not turn the stream back on.
    if (!configuration.fastPressureEnable) configuration.fastPressureDataStream = 'Off';
  },
};

const insUsesOnlyMeasuredWaterTrack: SettingRule = {
  follows: ({ configuration }) => configuration.wtEnable,
  apply({ configuration }) {
    if (!configuration.wtEnable) configuration.useWtInIns = false;
  },
};

const bandwidthPercentFollowsNarrowband: SettingRule = {
  follows: ({ configuration }) => configuration.btBandwidthEnable,
  apply({ configuration }) {
    // Writes the flag back unchanged, which triggers nothing further, and brings `btBandwidth`
    // along: 6.25 for true, 25 for false.
    configuration.btBandwidthReadable = configuration.btBandwidthEnable ? 'Narrowband' : 'Broadband';
  },
};

const modeDecidesWaterTrackAndBandwidth: SettingRule = {
  follows: ({ configuration }) => configuration.btMode,
  apply({ configuration, hasParameter }) {
    const { btMode, btBandwidthEnable } = configuration;
    const isCrawling = btMode === 'Crawler';
    if (isCrawling) configuration.wtEnable = false;
    // True if the bandwidth is a parameter of the bottom track, false if it belongs to its
    // hardware.
    const isOfMode = hasParameter('bottomTrack.bandwidth');
    // In this case, the card asks the user.
    if (isOfMode && isCrawling && btBandwidthEnable) return;
    if (isBandwidthLocked(btMode, isOfMode)) configuration.btBandwidthReadable = 'Broadband';
  },
};

const modeIsOneOfTheFirmware: SettingRule = {
  // Follows a boolean that changes when the firmware's list gains or loses 'Normal', not the list
  // itself.
  follows: ({ configuration }) => configuration.btModeOptions.includes('Normal'),
  apply({ configuration }) {
    const { btMode, btModeOptions } = configuration;
    // An empty mode is left alone; only a chosen mode that the list lacks is replaced.
    if (btMode && !btModeOptions.includes(btMode)) configuration.btMode = 'Fast acquisition';
  },
};

const waterTrackNeedsBottomTrackStream: SettingRule = {
  // Includes `wtEnable`, so turning water track on while the stream is 'Off' also runs the rule
  // and turns it off again.
  follows: ({ configuration }) => `${configuration.btDataStream} ${configuration.wtEnable}`,
  apply({ configuration }) {
    if (configuration.btDataStream !== 'Off') return;
    configuration.wtEnable = false;
    configuration.useWtInIns = false;
  },
};

/** The rules by the tab that shows the settings. */
export const settingRules = {
  mission: [declinationOfPosition, measuredSoundSpeedIsZero],
  configuration: [
    navigationSettingsNeedNavigationMode,
    fastPressureStreamsWhileEnabled,
    insUsesOnlyMeasuredWaterTrack,
    bandwidthPercentFollowsNarrowband,
    modeDecidesWaterTrackAndBandwidth,
    modeIsOneOfTheFirmware,
    waterTrackNeedsBottomTrackStream,
  ],
} as const satisfies Record<string, readonly SettingRule[]>;
