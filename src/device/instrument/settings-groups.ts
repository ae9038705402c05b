import type { CommandOptions, CommandReply, InstrumentConfig } from '../types';
import { firstFirmwareWith, type FirmwareFeature } from './firmware';
import type { Members } from './saved-settings';
import type { SettingsQuery } from './settings-queries';
import type { ArgumentOf, ReplyOf } from './settings-types';

interface GroupDefinition {
  /** The group's name in commands, if it differs. */
  readonly command?: string;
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
  Mission: {},
  Gnss: { needs: 'supportsGnss' },
  Usbl: {
    needs: 'supportsUsbl',
    refusal: `USBL configuration requires firmware ${firstFirmwareWith('supportsUsbl')} or newer`,
  },
  Ethernet: {},
  Ahrs: {},
  FastPressure: { needs: 'supportsFastPressure' },
  Imu: {},
  Altimeter: {},
  BottomTrack: {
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
  BottomTrackHardware: { needs: 'supportsBottomTrackHardware' },
  WaterTrack: { needs: 'supportsWaterTrack', isAlwaysRead: true },
  Nav: { needs: 'supportsNavigation', isAlwaysRead: true },
  Magnetometer: {},
  MagnetometerCalibration: {},
  Instrument: {},
  Trigger: { command: 'Trig' },
  CurrentProfile: {
    needs: 'supportsCurrentProfile',
    isAlwaysRead: true,
    members: { powerLevel: 'supportsCurrentProfilePowerLevel' },
  },
  Adcp: { needs: 'supportsAdcp' },
} as const satisfies Record<string, GroupDefinition>;

type Groups = typeof settingsGroups;
export type GroupName = keyof Groups;
export const groupNames = Object.keys(settingsGroups) as GroupName[];
export const groupOf = (name: GroupName): GroupDefinition => settingsGroups[name];

type CommandOf<Name extends GroupName> = Groups[Name] extends { command: infer Command extends 'Trig' }
  ? Command
  : Exclude<Name, 'Trigger'>;

/** A compile-time check: only groups in `settingsQueries` are allowed. */
type SettingsOf<Query extends SettingsQuery> = ReplyOf<Query>;

/** The operations `getMission`, `setMission` and so on. */
export type GroupOperations = {
  readonly [Name in GroupName as `get${Name}`]: (
    options?: CommandOptions,
  ) => Promise<CommandReply<SettingsOf<`get${CommandOf<Name>}`>, false>>;
} & {
  readonly [Name in GroupName as `set${Name}`]: (
    settings: ArgumentOf<`set${CommandOf<Name>}`>,
    options?: CommandOptions,
  ) => Promise<CommandReply<undefined, false>>;
};
