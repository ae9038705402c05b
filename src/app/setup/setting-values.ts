import { reactive, ref, shallowReactive } from 'vue';
import { namesOf, type FirmwareSupport, type Instrument } from '../../device';
import { BoundedNumber } from './bounded-number';
import {
  buildPayload,
  createFields,
  fieldsOf,
  fillFields,
  type FormFields,
  type SettingsGroup,
} from './settings';
import { settingsTables } from './settings-tables';
import {
  settingsKeys,
  setupCommandRoutes,
  setupTabs,
  type SettingsKey,
  type SetupTab,
} from './setup-commands';

type Fields = Record<string, unknown>;
type Forms = { readonly [Tab in SetupTab]: FormFields<(typeof settingsTables)[Tab]> };

/** Groups that are only used if all of their members are known. */
const wholeGroups: readonly SettingsKey[] = ['mission', 'ethernet'];

const fieldsFor = (forms: Forms, tab: SetupTab) => forms[tab] as unknown as Fields;

function isSame(one: unknown, other: unknown): boolean {
  const [first, second] = [one, other].map((value) =>
    value instanceof BoundedNumber ? !value.isEmpty && value.value : value,
  );
  return first === second;
}

function copyField(name: string, from: Fields, to: Fields): void {
  const value = from[name];
  const field = to[name];
  if (field instanceof BoundedNumber) field.value = (value as BoundedNumber).value;
  else to[name] = value;
}

/**
 * The three values of each setting: in the form, in use by the instrument, and saved in the instrument. All are stored in
 * the format of the form's fields, so that the instrument's notation doesn't affect comparisons.
 */
export function createSettingValues(form: Forms, supports: () => FirmwareSupport) {
  const createForms = (): Forms =>
    reactive({
      mission: createFields(settingsTables.mission),
      configuration: createFields(settingsTables.configuration),
      communication: createFields(settingsTables.communication),
    });
  const inUse = createForms();
  const saved = createForms();
  /** The settings as the instrument has reported or accepted them. */
  const groups = shallowReactive(new Map<SettingsKey, SettingsGroup>());

  /** Commands whose values may have arrived wrong. The form doesn't take these over from the instrument. */
  const uncertain = new Set<SettingsKey>();

  /** Counts how often the form was filled with the instrument's values. */
  const fillCount = ref(0);

  function payloadOf(key: SettingsKey, forms = form): Record<string, unknown> {
    const { tab } = setupCommandRoutes[key];
    const context = { form: fieldsFor(forms, tab), supports: supports(), held: groups.get(key) };
    return buildPayload(settingsTables[tab], key, context);
  }

  /** The settings of the command are known. */
  function isRead(key: SettingsKey): boolean {
    const group = groups.get(key);
    if (!group || !wholeGroups.includes(key)) return group !== undefined;
    const needed = fieldsOf(settingsTables[setupCommandRoutes[key].tab], key);
    return needed.every(({ member }) => group[member] !== undefined);
  }

  const textOf = (key: SettingsKey, forms: Forms) => JSON.stringify(payloadOf(key, forms));
  /** The instrument uses settings that it hasn't saved, and would lose them at a restart. */
  const isUnsaved = (key: SettingsKey) => isRead(key) && textOf(key, inUse) !== textOf(key, saved);

  /** The values that replace the user's edits: the settings in use, or the saved ones if those in use may be wrong. */
  const baseOf = (key: SettingsKey): Forms => (uncertain.has(key) ? saved : inUse);

  function takeOver(
    key: SettingsKey,
    { config, savedConfig }: Pick<Instrument, 'config' | 'savedConfig'>,
  ): void {
    const { config: name } = namesOf(key);
    const group = config[name] as SettingsGroup | undefined;
    if (!group) return void groups.delete(key);
    groups.set(key, group);
    const { tab } = setupCommandRoutes[key];
    const fill = (forms: Forms, values: SettingsGroup) =>
      fillFields(settingsTables[tab], key, { form: forms[tab], supports: supports(), group: values });
    fill(inUse, group);
    fill(saved, savedConfig[name] as SettingsGroup);
  }

  /**
   * Returns the instrument's own number, which can have more decimals than its field shows. Returns undefined if the field's
   * limits would refuse it: an instrument can report 0.0999999 for 0.1.
   */
  function exactNumber(key: SettingsKey, name: string): unknown {
    const { tab } = setupCommandRoutes[key];
    const number = groups.get(key)?.[name];
    const isAccepted = fieldsOf(settingsTables[tab], key).some(({ field, member }) => {
      const shown = fieldsFor(form, tab)[field];
      return member === name && shown instanceof BoundedNumber && shown.accepts(number as number);
    });
    return isAccepted ? number : undefined;
  }

  return {
    inUse,
    fillCount,
    payloadOf,
    isRead,
    isUnsaved,

    /** The form differs from the settings in use, or from the saved settings. False for unread settings, which are not sent. */
    isSettingsChanged: (key: SettingsKey) =>
      isRead(key) && (isUnsaved(key) || textOf(key, form) !== textOf(key, inUse)),

    /** `showInUse` would discard changes of the user that "Set" would send. */
    isEdited: (key: SettingsKey) => isRead(key) && textOf(key, form) !== textOf(key, baseOf(key)),

    isMemberChanged(key: SettingsKey, member: string): boolean {
      const [shown, used, kept] = [form, inUse, saved].map((forms) => payloadOf(key, forms)[member]);
      return shown !== used || used !== kept;
    },

    isUncertain: (key: SettingsKey) => uncertain.has(key),

    setUncertain(key: SettingsKey, isUncertain: boolean): void {
      if (isUncertain) uncertain.add(key);
      else uncertain.delete(key);
    },

    /**
     * Settings that the user has not changed keep their exact value. They are left out if it is unknown because the instrument
     * has changed them.
     */
    payloadToSend(key: SettingsKey): Record<string, unknown> {
      const used = payloadOf(key, inUse);
      const isKnown = (member: string) => groups.get(key)?.[member] !== undefined;
      const members = Object.entries(payloadOf(key)).flatMap(([name, value]) => {
        if (value !== used[name]) return [[name, value]];
        return isKnown(name) ? [[name, exactNumber(key, name) ?? value]] : [];
      });
      return Object.fromEntries(members);
    },

    /**
     * Takes over the settings in use and the saved settings. The form follows, except for fields that the user has changed.
     * @param keepsUnsaved also keep settings that were sent but never saved: the instrument may have lost them
     */
    follow(instrument: Pick<Instrument, 'config' | 'savedConfig'>, keepsUnsaved: boolean): void {
      const followers = setupTabs.flatMap((tab) => {
        const [shown, used, kept] = [form, inUse, saved].map((forms) => fieldsFor(forms, tab));
        const held = [...uncertain].flatMap((key) => fieldsOf(settingsTables[tab], key));
        const follows = (name: string) =>
          !held.some(({ field }) => field === name) &&
          isSame(shown[name], used[name]) &&
          !(keepsUnsaved && !isSame(used[name], kept[name]));
        return Object.keys(settingsTables[tab])
          .filter(follows)
          .map((name) => ({ tab, name }));
      });
      for (const key of settingsKeys) takeOver(key, instrument);
      for (const { tab, name } of followers) copyField(name, fieldsFor(inUse, tab), fieldsFor(form, tab));
      fillCount.value += 1;
    },

    /** Shows the settings in use in the form. Discards the user's edits. */
    showInUse(keys: readonly SettingsKey[]): void {
      for (const key of keys) {
        const { tab } = setupCommandRoutes[key];
        const shown = baseOf(key);
        uncertain.delete(key);
        for (const { field } of fieldsOf(settingsTables[tab], key)) {
          copyField(field, fieldsFor(shown, tab), fieldsFor(form, tab));
        }
      }
      fillCount.value += 1;
    },
  };
}

export type SettingValues = ReturnType<typeof createSettingValues>;
