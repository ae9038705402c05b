import type { CommandOptions, CommandReply } from '../types';
import { firstFirmwareWith, type FirmwareFeature } from './firmware';
import type { Members } from './saved-settings';
import type { SettingsQuery } from './settings-queries';
import type { ArgumentOf, CommandName, InstrumentConfig, ReplyOf } from './settings-types';

interface GroupDefinition {
  /** The group's name in `config` and in commands, if it differs from the key. */
  readonly config?: string;
  /** Firmware without this feature does not have the group. */
  readonly needs?: FirmwareFeature;
  /** The group is read with every firmware, because some firmware without the feature answers too. */
  readonly isAlwaysRead?: boolean;
  /** The error text for firmware without the group. By default, the instrument's own error is used. */
  readonly refusal?: string;
  /** The features that members, or single values of members, need. */
  readonly members?: Readonly<Record<string, FirmwareFeature | Readonly<Record<string, FirmwareFeature>>>>;
  /** Returns other settings that the instrument changes automatically when it accepts these settings. */
  changesToo?(settings: Readonly<Record<string, unknown>>, inUse: InstrumentConfig): Members | undefined;
}

/**
 * One row for each settings group that can be read and written. The instrument's operations, reading the settings after
 * connecting, and the setup's forms are derived from it.
 */
const settingsGroups = {
  mission: {},
  gnss: { needs: 'supportsGnss' },
  usbl: {
    needs: 'supportsUsbl',
    refusal: `USBL configuration requires firmware ${firstFirmwareWith('supportsUsbl')} or newer`,
  },
  ethernet: {},
  ahrs: {},
  fastPressure: { needs: 'supportsFastPressure' },
  imu: {},
  altimeter: {},
  bottomTrack: {
    members: {
      mode: { NORMAL: 'supportsBottomTrackNormalMode' },
      bandwidth: 'supportsBottomTrackBandwidth',
      maxVelocity: 'supportsBottomTrackVelocitySettings',
      waterTrackFomThreshold: 'supportsBottomTrackVelocitySettings',
    },
    changesToo: ({ mode }, { bottomTrack }) =>
      mode === undefined || mode === bottomTrack?.mode
        ? undefined
        : { mission: ['range', 'blankingDistance'] },
  },
  bottomTrackHardware: { needs: 'supportsBottomTrackHardware' },
  waterTrack: { needs: 'supportsWaterTrack', isAlwaysRead: true },
  nav: { needs: 'supportsNavigation', isAlwaysRead: true },
  magnetometer: {},
  magnetometerCalibration: {},
  instrument: {},
  trigger: { config: 'trig' },
  currentProfile: {
    needs: 'supportsCurrentProfile',
    isAlwaysRead: true,
    members: { powerLevel: 'supportsCurrentProfilePowerLevel' },
  },
  adcp: { needs: 'supportsAdcp' },
} as const satisfies Record<string, GroupDefinition>;

type Groups = typeof settingsGroups;
/** The name of a settings group, such as "bottomTrack". */
export type SettingsGroupKey = keyof Groups;
export const settingsGroupKeys = Object.keys(settingsGroups) as SettingsGroupKey[];
export const groupOf = (key: SettingsGroupKey): GroupDefinition => settingsGroups[key];

type ConfigNameOf<Key extends SettingsGroupKey> = Groups[Key] extends { config: infer Name extends string }
  ? Name
  : Key;

/** All other names of the groups. */
type GroupNames = {
  readonly [Key in SettingsGroupKey]: {
    readonly config: ConfigNameOf<Key>;
    /** Operations of the instrument. */
    readonly read: `get${Capitalize<Key>}`;
    readonly write: `set${Capitalize<Key>}`;
    /** Commands of the protocol. */
    readonly getCommand: `get${Capitalize<ConfigNameOf<Key>>}`;
    readonly setCommand: `set${Capitalize<ConfigNameOf<Key>>}`;
  };
};

export function namesOf<Key extends SettingsGroupKey>(key: Key): GroupNames[Key] {
  const { config = key } = groupOf(key);
  const capitalized = (name: string) => name[0].toUpperCase() + name.slice(1);
  return {
    config,
    read: `get${capitalized(key)}`,
    write: `set${capitalized(key)}`,
    getCommand: `get${capitalized(config)}`,
    setCommand: `set${capitalized(config)}`,
  } as GroupNames[Key];
}

/** The settings of a group as the instrument sends them. */
type ReceivedSettings<Key extends SettingsGroupKey> = GroupNames[Key] extends {
  getCommand: infer Name extends SettingsQuery;
}
  ? ReplyOf<Name>
  : never;

/** The settings of a group in its command. */
export type SettingsToSend<Key extends SettingsGroupKey> = GroupNames[Key] extends {
  setCommand: infer Name extends CommandName;
}
  ? ArgumentOf<Name>
  : never;

/** The operations `getMission`, `setMission` and so on. */
export type GroupOperations = {
  readonly [Key in SettingsGroupKey as GroupNames[Key]['read']]: (
    options?: CommandOptions,
  ) => Promise<CommandReply<ReceivedSettings<Key>, false>>;
} & {
  readonly [Key in SettingsGroupKey as GroupNames[Key]['write']]: (
    settings: SettingsToSend<Key>,
    options?: CommandOptions,
  ) => Promise<CommandReply<undefined, false>>;
};
