import { hasSetting, settingLimits, type FirmwareSupport } from '../../device';
import { BoundedNumber, type BoundedNumberOptions } from './bounded-number';
import type { ParameterPath, SettingsKey } from './setup-commands';

export type SettingsGroup = Readonly<Record<string, unknown>>;
type PlainValue = string | number | boolean;

export interface SendContext {
  /** The form that the setting belongs to. */
  readonly form: SettingsGroup;
  /** The members of the payload before this one. */
  readonly payload: SettingsGroup;
  /** The instrument's settings, as last read or sent. */
  readonly held?: SettingsGroup;
}

/** Connects a field of the form with a parameter of a command. */
export interface SettingParameter<Value> {
  readonly path: ParameterPath;
  /** Returns undefined to leave the parameter out. Not defined for a parameter that is only read. */
  toWire?(value: Value, context: SendContext): unknown;
  /** `wire` is undefined if the instrument did not report the parameter. Returns undefined to keep the field's value. */
  fromWire(wire: unknown): PlainValue | undefined;
}

/** One setting: its field in the form, its parameters, its limits or choices, and its texts. */
export interface Setting<Value = unknown> {
  readonly label: string;
  readonly unit?: string;
  readonly options?: readonly Value[];
  readonly parameters: readonly SettingParameter<Value>[];
  initial(): Value;
}

type SettingsTable = Readonly<Record<string, Setting>>;

/** Returns the choices of the setting that the firmware supports. */
export function choicesOf<Value>(
  { options, parameters }: Setting<Value>,
  supports: FirmwareSupport,
): readonly Value[] | undefined {
  return options?.filter((option) =>
    parameters.some(({ path, toWire }) =>
      hasSetting(supports, ...partsOf(path), toWire?.(option, { form: {}, payload: {} })),
    ),
  );
}

/** The type of a form's fields, derived from its table. */
export type FormFields<Table> = {
  -readonly [Name in keyof Table]: Table[Name] extends Setting<infer Value> ? Value : never;
};

type Words = Pick<Setting, 'label' | 'unit'>;
type Exceptions<Value> = Partial<Omit<SettingParameter<Value>, 'path'>>;

export function partsOf(path: ParameterPath): [key: SettingsKey, member: string] {
  return path.split('.') as [SettingsKey, string];
}

/**
 * Creates a numeric setting, which keeps its value if the instrument does not report it. The default limits are those of the
 * command's parameter.
 */
export function numberSetting(
  path: ParameterPath,
  { label, unit, ...options }: Words & BoundedNumberOptions,
  exceptions: Exceptions<BoundedNumber> = {},
): Setting<BoundedNumber> {
  const parameter: SettingParameter<BoundedNumber> = {
    path,
    toWire: ({ value }) => value,
    fromWire: (wire) => (typeof wire === 'number' ? wire : undefined),
    ...exceptions,
  };
  const initial = () => new BoundedNumber({ ...settingLimits(...partsOf(path)), ...options });
  return { label, unit, initial, parameters: [parameter] };
}

/**
 * Creates a setting with a choice of texts, and the value to send for each text.
 * @param otherwise the choice for all other values that the instrument reports. By default, the field is then empty
 */
export function choiceSetting<Choice extends string>(
  path: ParameterPath,
  {
    label,
    choices,
    initial,
    otherwise,
  }: Words & {
    choices: Readonly<Record<Choice, PlainValue>>;
    initial: NoInfer<Choice>;
    otherwise?: NoInfer<Choice>;
  },
  exceptions: Exceptions<Choice | ''> = {},
): Setting<Choice | ''> & { readonly options: readonly Choice[] } {
  const options = Object.keys(choices) as Choice[];
  const parameter: SettingParameter<Choice | ''> = {
    path,
    toWire: (choice) => (choice === '' ? undefined : choices[choice]),
    fromWire: (wire) =>
      wire === undefined
        ? undefined
        : (options.find((option) => choices[option] === wire) ?? otherwise ?? ''),
    ...exceptions,
  };
  return { label, options, initial: () => initial, parameters: [parameter] };
}

export function switchSetting(
  path: ParameterPath,
  { label, on, off, initial = false }: Words & { on: PlainValue; off: PlainValue; initial?: boolean },
  exceptions: Exceptions<boolean> = {},
): Setting<boolean> {
  const parameter: SettingParameter<boolean> = {
    path,
    toWire: (isOn) => (isOn ? on : off),
    fromWire: (wire) => wire === on,
    ...exceptions,
  };
  return { label, initial: () => initial, parameters: [parameter] };
}

export function textSetting(path: ParameterPath, { label, initial }: Words & { initial: string }) {
  const parameter: SettingParameter<string> = {
    path,
    toWire: (text) => text,
    fromWire: (wire) => (typeof wire === 'string' ? wire : undefined),
  };
  return { label, initial: () => initial, parameters: [parameter] } satisfies Setting<string>;
}

export function createFields<Table extends SettingsTable>(table: Table): FormFields<Table> {
  const fields = Object.entries(table).map(([name, setting]) => [name, setting.initial()]);
  return Object.fromEntries(fields) as FormFields<Table>;
}

interface PlacedParameter {
  readonly field: string;
  readonly member: string;
  readonly parameter: SettingParameter<unknown>;
}

/** Returns a command's parameters with their fields, in the order of the table. */
export const fieldsOf = (table: SettingsTable, key: SettingsKey) => [...parametersOf(table, key)];

function* parametersOf(table: SettingsTable, key: SettingsKey): Iterable<PlacedParameter> {
  for (const [field, setting] of Object.entries(table)) {
    for (const parameter of setting.parameters) {
      const [command, member] = partsOf(parameter.path);
      if (command === key) yield { field, member, parameter };
    }
  }
}

/** Whether a number among the command's settings has to keep its field visible. */
export function needsFields(table: SettingsTable, key: SettingsKey, form: object): boolean {
  return [...parametersOf(table, key)].some(({ field }) => {
    const value = (form as Record<string, unknown>)[field];
    return value instanceof BoundedNumber && value.needsField;
  });
}

/**
 * Returns what the form would send now. The order of the members never changes, since payloads are compared as text.
 * A number whose field is empty is null: the command counts as changed, so the form is checked first.
 */
export function buildPayload(
  table: SettingsTable,
  key: SettingsKey,
  { form, supports, held }: Omit<SendContext, 'payload'> & { supports: FirmwareSupport },
): Record<string, unknown> {
  const payload: Record<string, unknown> = {};
  for (const { field, member, parameter } of parametersOf(table, key)) {
    if (!parameter.toWire) continue;
    const value = form[field];
    const isEmpty = value instanceof BoundedNumber && value.isEmpty;
    const wire = isEmpty ? null : parameter.toWire(value, { form, payload, held });
    if (wire !== undefined && hasSetting(supports, key, member, wire)) payload[member] = wire;
  }
  return payload;
}

/** Fills the form with the values that the instrument has reported. */
export function fillFields(
  table: SettingsTable,
  key: SettingsKey,
  { form, supports, group }: { form: object; supports: FirmwareSupport; group: SettingsGroup },
): void {
  const fields = form as Record<string, unknown>;
  for (const { field, member, parameter } of parametersOf(table, key)) {
    if (!hasSetting(supports, key, member)) continue;
    const value = parameter.fromWire(group[member]);
    const current = fields[field];
    if (current instanceof BoundedNumber) current.value = (value as number | undefined) ?? current.value;
    else if (value !== undefined) fields[field] = value;
  }
}
