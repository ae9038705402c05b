import type { BoundedNumber } from './bounded-number';
import { partsOf, type FormFields, type Setting } from './settings';
import { settingsTables } from './settings-tables';
import type { SetupStore } from './setup-store';

type Tables = typeof settingsTables;

/** A tab and a field of its form, such as "mission.range". `Kind` restricts the type of the field. */
export type SettingPath<Kind = unknown> = {
  [Tab in keyof Tables]: {
    [Name in keyof Tables[Tab] & string]: FormFields<Tables[Tab]>[Name] extends Kind
      ? `${Tab}.${Name}`
      : never;
  }[keyof Tables[Tab] & string];
}[keyof Tables];

/** Returns a setting's texts and limits together with its value in the store. */
export function settingAt(store: SetupStore, path: SettingPath) {
  const [tab, name] = path.split('.') as [keyof Tables, string];
  const form = store[tab];
  const setting = (settingsTables[tab] as Readonly<Record<string, Setting>>)[name];
  return {
    form,
    setting,
    /** The instrument has this setting. */
    isPresent: () => setting.parameters.some((parameter) => store.hasParameter(parameter.path)),
    /** Its section could not be read, or the whole form is locked. */
    isLocked: () =>
      form.disabled || setting.parameters.some((parameter) => store.isUnreadable(partsOf(parameter.path)[0])),
    get: () => (form as unknown as Record<string, unknown>)[name],
    set: (value: unknown) => void ((form as unknown as Record<string, unknown>)[name] = value),
  };
}

export type NumberSettingPath = SettingPath<BoundedNumber>;
export type SwitchSettingPath = SettingPath<boolean>;
