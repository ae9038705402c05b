import { numberLimits, type NumberLimits } from '../../protocol/talvane';
import { firstFirmwareWith, type FirmwareSupport } from './firmware';
import { groupOf, type GroupName } from './settings-groups';
import type { SettingsGroupName } from './settings-types';

/** As the operations' settings are called: "bottomTrack". */
export type SettingsGroupKey = Uncapitalize<GroupName>;

const nameOf = (key: SettingsGroupKey) => (key[0].toUpperCase() + key.slice(1)) as GroupName;
const commandOf = (key: SettingsGroupKey) => groupOf(nameOf(key)).command ?? nameOf(key);

/** What the instrument's `config` calls the group. */
export function configNameOf(key: SettingsGroupKey): SettingsGroupName {
  const command = commandOf(key);
  return (command[0].toLowerCase() + command.slice(1)) as SettingsGroupName;
}

/** The firmware has the group. */
export function hasSettingsGroup(supports: FirmwareSupport, key: SettingsGroupKey): boolean {
  const { needs } = groupOf(nameOf(key));
  return !needs || supports[needs];
}

/** The firmware has the group's member; with a value, also that value of it. */
export function hasSetting(
  supports: FirmwareSupport,
  key: SettingsGroupKey,
  member: string,
  value?: unknown,
): boolean {
  const needs = groupOf(nameOf(key)).members?.[member];
  if (needs === undefined) return true;
  if (typeof needs === 'string') return supports[needs];
  const needed = needs[String(value)];
  return needed === undefined || supports[needed];
}

/** The first firmware with the group, as in "4.2.2"; nothing where every one has it. */
export function firstFirmwareWithGroup(key: SettingsGroupKey): string | undefined {
  const { needs } = groupOf(nameOf(key));
  return needs && firstFirmwareWith(needs);
}

/** What the group's command takes for the member. */
export function settingLimits(key: SettingsGroupKey, member: string): NumberLimits {
  return numberLimits(`set${commandOf(key)}`, member);
}
