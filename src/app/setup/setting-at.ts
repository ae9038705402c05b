import type { BoundedNumber } from './bounded-number';
import { communicationSettings } from './forms/communication-settings';
import { configurationSettings } from './forms/configuration-settings';
import { missionSettings } from './forms/mission-settings';
import type { FormFields, Setting } from './settings';
import type { SettingsKey } from './setup-commands';
import type { SetupStore } from './setup-store';

export const settingsTables = {
  mission: missionSettings,
  configuration: configurationSettings,
  communication: communicationSettings,
} as const;

type Tables = typeof settingsTables;

/** "mission.range": a tab and a field of its form, of the wanted kind. */
export type SettingPath<Kind = unknown> = {
  [Tab in keyof Tables]: {
    [Name in keyof Tables[Tab] & string]: FormFields<Tables[Tab]>[Name] extends Kind
      ? `${Tab}.${Name}`
      : never;
  }[keyof Tables[Tab] & string];
}[keyof Tables];

/** A setting's words and limits with its place in the store. */
export function settingAt(store: SetupStore, path: SettingPath) {
  const [tab, name] = path.split('.') as [keyof Tables, string];
  const form = store[tab];
  const setting = (settingsTables[tab] as Readonly<Record<string, Setting>>)[name];
  const command = setting.parameters[0].path.split('.')[0] as SettingsKey;
  return {
    form,
    setting,
    /** Its section was not read, or the whole form is locked. */
    isLocked: () => form.disabled || store.isUnreadable(command),
    get: () => (form as unknown as Record<string, unknown>)[name],
    set: (value: unknown) => void ((form as unknown as Record<string, unknown>)[name] = value),
  };
}

export type NumberSettingPath = SettingPath<BoundedNumber>;
export type SwitchSettingPath = SettingPath<boolean>;
