import type { CommandOptions, CommandReply, InstrumentConfig } from '../types';
import { firstFirmwareWith, type FirmwareFeature } from './firmware';
import type { Members } from './saved-settings';
import type { SettingsQuery } from './settings-queries';
import type { ArgumentOf, ReplyOf } from './settings-types';

interface GroupDefinition {
  /** What the commands call the group, where it is another name. */
  readonly command?: string;
  /** Firmware without it does not have the group. */
  readonly needs?: FirmwareFeature;
  /** Some older firmware answers all the same, so every firmware is asked for the group. */
  readonly isAlwaysRead?: boolean;
  /** Told to whoever reads or writes the group on such firmware; without it, the instrument tells. */
  readonly refusal?: string;
  /** What members need, or single values of theirs. */
  readonly members?: Readonly<Record<string, FirmwareFeature | Readonly<Record<string, FirmwareFeature>>>>;
  /** What the instrument changes by itself when it takes these settings in place of those in use. */
  changesToo?(settings: Readonly<Record<string, unknown>>, inUse: InstrumentConfig): Members | undefined;
}

/**
 * One row for each settings group that can be read and written. The instrument's operations, the first
 * reading and the setup's forms follow from it.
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

/** A group that is not read with the others doesn't pass here. */
type SettingsOf<Query extends SettingsQuery> = ReplyOf<Query>;

/** `getMission`, `setMission` and so on. */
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
