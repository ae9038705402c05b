import { reactive, ref, shallowReactive } from 'vue';
import { configNameOf, type FirmwareSupport, type Instrument } from '../../device';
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

/** Groups that are of no use when a member of them is missing. */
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
 * The three values of each setting: what the form shows, what the instrument uses, and what it has saved. All are kept
 * as fields of a form, so that they can be compared whatever way the instrument writes them.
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
  /** As the instrument told them, or took them. */
  const groups = shallowReactive(new Map<SettingsKey, SettingsGroup>());

  /** How often the instrument's values have come into the form. */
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
  /** What the instrument uses will be gone after its next start. */
  const isUnsaved = (key: SettingsKey) => isRead(key) && textOf(key, inUse) !== textOf(key, saved);

  function takeOver(
    key: SettingsKey,
    { config, savedConfig }: Pick<Instrument, 'config' | 'savedConfig'>,
  ): void {
    const name = configNameOf(key);
    const group = config[name] as SettingsGroup | undefined;
    if (!group) return void groups.delete(key);
    groups.set(key, group);
    const { tab } = setupCommandRoutes[key];
    const fill = (forms: Forms, values: SettingsGroup) =>
      fillFields(settingsTables[tab], key, { form: forms[tab], supports: supports(), group: values });
    fill(inUse, group);
    fill(saved, savedConfig[name] as SettingsGroup);
  }

  return {
    inUse,
    fillCount,
    payloadOf,
    isRead,
    isUnsaved,

    /** Form, use and memory differ. What was not read can't be compared, and is not sent. */
    isSettingsChanged: (key: SettingsKey) =>
      isRead(key) && (isUnsaved(key) || textOf(key, form) !== textOf(key, inUse)),

    isMemberChanged(key: SettingsKey, member: string): boolean {
      const [shown, used, kept] = [form, inUse, saved].map((forms) => payloadOf(key, forms)[member]);
      return shown !== used || used !== kept;
    },

    /** What the instrument has changed by itself, and nobody has read since, stays unless the user has set it. */
    payloadToSend(key: SettingsKey): Record<string, unknown> {
      const used = payloadOf(key, inUse);
      const isKnown = (member: string) => groups.get(key)?.[member] !== undefined;
      const members = Object.entries(payloadOf(key));
      return Object.fromEntries(members.filter(([name, value]) => isKnown(name) || value !== used[name]));
    },

    /**
     * Takes over what the instrument uses and has saved. The form's fields follow, except those that the user has changed.
     * @param keepsUnsaved what was sent but never saved counts among these: the instrument may have lost it
     */
    follow(instrument: Pick<Instrument, 'config' | 'savedConfig'>, keepsUnsaved: boolean): void {
      const followers = setupTabs.flatMap((tab) => {
        const [shown, used, kept] = [form, inUse, saved].map((forms) => fieldsFor(forms, tab));
        const follows = (name: string) =>
          isSame(shown[name], used[name]) && !(keepsUnsaved && !isSame(used[name], kept[name]));
        return Object.keys(settingsTables[tab])
          .filter(follows)
          .map((name) => ({ tab, name }));
      });
      for (const key of settingsKeys) takeOver(key, instrument);
      for (const { tab, name } of followers) copyField(name, fieldsFor(inUse, tab), fieldsFor(form, tab));
      fillCount.value += 1;
    },

    /** Puts what the instrument uses into the form, over whatever the user has changed. */
    showInUse(keys: readonly SettingsKey[]): void {
      for (const key of keys) {
        const { tab } = setupCommandRoutes[key];
        for (const { field } of fieldsOf(settingsTables[tab], key)) {
          copyField(field, fieldsFor(inUse, tab), fieldsFor(form, tab));
        }
      }
      fillCount.value += 1;
    },
  };
}

export type SettingValues = ReturnType<typeof createSettingValues>;
