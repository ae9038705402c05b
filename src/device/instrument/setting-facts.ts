import { numberLimits, type NumberLimits } from '../../protocol/talvane';
import { firstFirmwareWith, type FirmwareSupport } from './firmware';
import { groupOf, namesOf, type SettingsGroupKey } from './settings-groups';

/** Whether the firmware has the group. */
export function hasSettingsGroup(supports: FirmwareSupport, key: SettingsGroupKey): boolean {
  const { needs } = groupOf(key);
  return !needs || supports[needs];
}

/** Whether the firmware has the group's member or, if a value is given, supports this value of the member. */
export function hasSetting(
  supports: FirmwareSupport,
  key: SettingsGroupKey,
  member: string,
  value?: unknown,
): boolean {
  const needs = groupOf(key).members?.[member];
  if (needs === undefined) return true;
  if (typeof needs === 'string') return supports[needs];
  const needed = needs[String(value)];
  return needed === undefined || supports[needed];
}

/** Returns the first firmware with the group, such as "4.2.2", or undefined if every firmware has it. */
export function firstFirmwareWithGroup(key: SettingsGroupKey): string | undefined {
  const { needs } = groupOf(key);
  return needs && firstFirmwareWith(needs);
}

/** Returns the limits of the member in the group's command. */
export function settingLimits(key: SettingsGroupKey, member: string): NumberLimits {
  return numberLimits(namesOf(key).setCommand, member);
}

/** Returns the limit for a number outside: an instrument can report 0.0999999 for its own limit of 0.1, but refuses this number. */
export function withinLimits(key: SettingsGroupKey, member: string, value: number): number {
  const { min = value, max = value, stray } = settingLimits(key, member);
  return value === stray ? value : Math.min(Math.max(value, min), max);
}
