import type { CommandOptions, CommandReply } from '../types';
import type { FirmwareSupport } from './firmware';
import type { ArgumentOf, ReplyOf } from './settings-types';

interface GroupDefinition {
  /** What the commands call the group, where it is another name. */
  readonly command?: string;
  /** Firmware without it does not have the group. */
  readonly needs?: keyof FirmwareSupport;
  /** Told to whoever reads or writes the group on such firmware; without it, the instrument tells. */
  readonly refusal?: string;
  /** Members that the firmware does not know. */
  leaveOut?(settings: Readonly<Record<string, unknown>>, supports: FirmwareSupport): (string | false)[];
}

/**
 * One row for each settings group that can be read and written. The instrument's operations, the first
 * reading and the setup's forms follow from it.
 */
const settingsGroups = {
  Mission: {},
  Gnss: { needs: 'supportsGnss' },
  Usbl: { needs: 'supportsUsbl', refusal: 'USBL configuration requires firmware 5.0.0 or newer' },
  Ethernet: {},
  Ahrs: {},
  FastPressure: { needs: 'supportsFastPressure' },
  Imu: {},
  Altimeter: {},
  BottomTrack: {
    leaveOut: ({ mode }, supports) => [
      mode === 'NORMAL' && !supports.supportsBottomTrackNormalMode && 'mode',
      !supports.supportsBottomTrackBandwidth && 'bandwidth',
      !supports.supportsBottomTrackVelocitySettings && 'maxVelocity',
      !supports.supportsBottomTrackVelocitySettings && 'waterTrackFomThreshold',
    ],
  },
  BottomTrackHardware: { needs: 'supportsBottomTrackHardware' },
  WaterTrack: {},
  Nav: {},
  Magnetometer: {},
  MagnetometerCalibration: {},
  Instrument: {},
  Trigger: { command: 'Trig' },
  CurrentProfile: { leaveOut: (_, supports) => [!supports.supportsCurrentProfilePowerLevel && 'powerLevel'] },
  Adcp: { needs: 'supportsAdcp' },
} as const satisfies Record<string, GroupDefinition>;

type Groups = typeof settingsGroups;
export type GroupName = keyof Groups;
export const groupNames = Object.keys(settingsGroups) as GroupName[];
export const groupOf = (name: GroupName): GroupDefinition => settingsGroups[name];

type CommandOf<Name extends GroupName> = Groups[Name] extends { command: infer Command extends 'Trig' }
  ? Command
  : Exclude<Name, 'Trigger'>;

/** `getMission`, `setMission` and so on. */
export type GroupOperations = {
  readonly [Name in GroupName as `get${Name}`]: (
    options?: CommandOptions,
  ) => Promise<CommandReply<ReplyOf<`get${CommandOf<Name>}`>, false>>;
} & {
  readonly [Name in GroupName as `set${Name}`]: (
    settings: ArgumentOf<`set${CommandOf<Name>}`>,
    options?: CommandOptions,
  ) => Promise<CommandReply<undefined, false>>;
};
