/*
 * Holds the values of all settings groups that one firmware version has, and checks each command
 * against the settings table. Three copies of the values share one shape: SET changes the copy in
 * use, while saving, restoring and resetting copy whole groups between them by category. Checking
 * a value and reporting its limits use the same rules, so a refusal names exactly what would be
 * accepted. A restart builds a new object and carries over just the saved values.
 */
import { invalidValue, missingArgument, unknownArgument, unknownCommand } from './commands/command-error';
import { onWire, type Argument, type AnswerLine } from './commands/command-text';
import { isAtLeast, type FirmwareVersion } from './firmware-version';
import { SETTINGS, type Category, type Parameter, type SettingsGroup, type Value } from './settings-table';

/**
 * Values by group keyword, then by argument.
 */
type Values = Record<string, Record<string, Value>>;

/** The settings in use, the settings saved for the next start, and the factory settings. */
export class Settings {
  /**
   * Just the groups and parameters that this firmware has, in the order of the table.
   */
  private readonly groups: ReadonlyMap<string, SettingsGroup>;
  /**
   * Never changed after construction, as it is the source for SETDEFAULT.
   */
  private readonly defaults: Values;
  private saved: Values;
  private current: Values;

  constructor(private readonly firmware: FirmwareVersion) {
    // `firmware` is a parameter property and thus already assigned when `exists` reads it here.
    // Groups are copied with a filtered parameter list, which leaves the shared table untouched:
    // with 4.1.1, BT loses BW and WTFOMTH.
    const groups = SETTINGS.filter((group) => this.exists(group)).map((group) => ({
      ...group,
      parameters: group.parameters.filter((parameter) => this.exists(parameter)),
    }));
    this.groups = new Map(groups.map((group) => [group.keyword, group]));
    this.defaults = Object.fromEntries(
      groups.map(({ keyword, parameters }) => [
        keyword,
        Object.fromEntries(parameters.map(({ argument, initial }) => [argument, initial])),
      ]),
    );
    // Deep copies are needed because `set` and `preset` write into the inner objects; with shared
    // ones, a SET would also change the defaults.
    this.saved = structuredClone(this.defaults);
    this.current = structuredClone(this.defaults);
  }

  get keywords(): string[] {
    return [...this.groups.keys()];
  }

  has(keyword: string): boolean {
    return this.groups.has(keyword);
  }

  /** Returns the value in use, or undefined if this firmware doesn't have the setting. */
  value(keyword: string, argument: string): Value | undefined {
    return this.current[keyword]?.[argument];
  }

  /**
   * A setting that this firmware lacks reads as an empty text, so callers can compare without
   * checking first.
   */
  text(keyword: string, argument: string): string {
    return String(this.value(keyword, argument) ?? '');
  }

  /**
   * A missing setting reads as 0, and one with a text such as 'ON' as NaN.
   */
  number(keyword: string, argument: string): number {
    return Number(this.value(keyword, argument) ?? 0);
  }

  /** Sets and saves values without any check, as if they had been stored earlier. */
  preset(keyword: string, values: Record<string, Value>): void {
    if (!this.has(keyword)) return;
    Object.assign(this.current[keyword]!, values);
    Object.assign(this.saved[keyword]!, values);
  }

  /** Returns the settings after a restart: the saved ones, as far as the firmware has them. */
  afterRestart(firmware: FirmwareVersion): Settings {
    const fresh = new Settings(firmware);
    for (const [keyword, values] of Object.entries(this.saved)) {
      // Settings that the new firmware lacks are dropped, such as BTHW when going from 4.2.2 to
      // 5.0.0. Those that are new in it keep their defaults.
      const known = Object.entries(values).filter(([name]) => fresh.value(keyword, name) !== undefined);
      fresh.preset(keyword, Object.fromEntries(known));
    }
    return fresh;
  }

  /** If one value is refused, the whole group stays unchanged. */
  set(keyword: string, given: readonly Argument[]): void {
    // An unknown group is reported first; otherwise the error names the group's first parameter,
    // which is MODE for BT.
    if (given.length === 0) throw missingArgument(this.group(keyword).parameters[0]!.argument);
    // Every value is checked before the first is stored, so an error leaves this loop with nothing
    // written. If a name is given twice, the last value wins.
    const values = given.map(({ name, value }) => {
      if (value === undefined) throw missingArgument(name);
      return [name, this.accept(this.parameter(keyword, name), value)] as const;
    });
    Object.assign(this.current[keyword]!, Object.fromEntries(values));
  }

  /** A new bottom-track mode replaces settings by its own defaults. */
  followMode(): void {
    const isCrawling = this.text('BT', 'MODE') === 'CRAWLER';
    // Call this after the new mode is stored, since it reads the mode in use. It overwrites RANGE
    // and BD, so the caller then applies the command's own values again.
    Object.assign(this.current.MISSION!, isCrawling ? { RANGE: 5, BD: 0.2 } : { RANGE: 50, BD: 0.1 });
    if (isCrawling) this.current.BT!.WT = 'OFF';
  }

  get(keyword: string, requested: readonly Argument[]): AnswerLine {
    // The value can't be undefined here, because `chosen` throws for a name that the group doesn't
    // have.
    const valueOf = (argument: string) => onWire(this.value(keyword, argument)!);
    return { items: this.chosen(keyword, requested).map(({ argument }) => [argument, valueOf(argument)]) };
  }

  limits(keyword: string, requested: readonly Argument[]): AnswerLine {
    const parameters = this.chosen(keyword, requested);
    return { items: parameters.map((parameter) => [parameter.argument, this.limit(parameter)]) };
  }

  save(categories: readonly Category[]): void {
    this.copy(this.current, this.saved, categories);
  }

  restore(categories: readonly Category[]): void {
    this.copy(this.saved, this.current, categories);
  }

  /**
   * Changes just the values in use; without a later save, the saved ones return at the next
   * restart.
   */
  setDefault(categories: readonly Category[]): void {
    this.copy(this.defaults, this.current, categories);
  }

  private copy(from: Values, to: Values, categories: readonly Category[]): void {
    for (const { keyword, category } of this.groups.values()) {
      // A new object for each group keeps the two sides independent, so a later SET doesn't reach
      // the saved or default values.
      if (categories.includes(category)) to[keyword] = { ...from[keyword]! };
    }
  }

  /**
   * `since` is inclusive and `until` exclusive. Parameters have no `until` and pass that part.
   */
  private exists({ since, until }: { since?: string; until?: string }): boolean {
    return (!since || isAtLeast(this.firmware, since)) && !(until && isAtLeast(this.firmware, until));
  }

  private group(keyword: string): SettingsGroup {
    const group = this.groups.get(keyword);
    if (!group) throw unknownCommand(keyword);
    return group;
  }

  private parameter(keyword: string, name: string): Parameter {
    const parameter = this.group(keyword).parameters.find(({ argument }) => argument === name);
    if (!parameter) throw unknownArgument(name);
    return parameter;
  }

  /**
   * Without names, all parameters in table order; otherwise the requested ones in the order of the
   * request.
   */
  private chosen(keyword: string, requested: readonly Argument[]): readonly Parameter[] {
    return requested.length > 0
      ? requested.map(({ name }) => this.parameter(keyword, name))
      : this.group(keyword).parameters;
  }

  private accept(parameter: Parameter, text: string): Value {
    if (typeof parameter.initial === 'string' && !parameter.values) return text;
    // Text that is not a number becomes NaN, which matches no listed value and fails both range
    // comparisons, so it is refused below.
    const value = typeof parameter.initial === 'number' ? toNumber(text) : text;
    const { ranges, values } = this.accepted(parameter);
    const fits =
      values.includes(value) ||
      ranges.some(([from, to]) => typeof value === 'number' && value >= from && value <= to);
    if (!fits) throw invalidValue(parameter.argument, this.limit(parameter));
    return value;
  }

  private accepted(parameter: Parameter) {
    const { range, fixedBefore, initial, valuesSince = {} } = parameter;
    // Replaces range and values alike: before 5.0.0, VR of BT accepts just 5, and its limits read
    // "(5)".
    if (fixedBefore && !isAtLeast(this.firmware, fixedBefore)) return { ranges: [], values: [initial] };
    const values = (parameter.values ?? []).filter((value) => {
      // Values without an entry are accepted by every firmware. NORMAL as a BT mode has the entry
      // 5.0.0 and is left out before that.
      const since = valuesSince[value];
      return !since || isAtLeast(this.firmware, since);
    });
    return { ranges: range ? [range] : [], values };
  }

  /** Returns a text such as "([-20;0];-100)" or "('OFF';'ON')". */
  private limit(parameter: Parameter): string {
    const { ranges, values } = this.accepted(parameter);
    const parts = [
      ...ranges.map(([from, to]) => `[${from};${to}]`),
      ...values.map((value) => (typeof value === 'number' ? String(value) : `'${value}'`)),
    ];
    return `(${parts.join(';')})`;
  }
}

/**
 * `Number` turns blank text into 0, which many parameters would accept; NaN gets it refused
 * instead.
 */
const toNumber = (text: string) => (text.trim() === '' ? NaN : Number(text));
