import { isTimeout } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import type { CommandOptions, Device, InstrumentConfig } from '../types';
import { getFirmwareSupport } from './firmware';
import { InstrumentSession } from './instrument-session';
import { SavedSettings, type Members } from './saved-settings';
import { hasSetting, type SettingsGroupKey } from './setting-facts';
import { groupNames, groupOf, type GroupName, type GroupOperations } from './settings-groups';
import type { ArgumentOf, CommandName, ReplyOf, SettingsGroupName, SettingsQuery } from './settings-types';

type Options = CommandOptions;
type SettingsCommand = Extract<CommandName, `set${string}`>;

/** "getFieldCal" and "setFieldCal" are kept as "fieldCal". */
export function settingsKey(commandName: string): SettingsGroupName {
  return (commandName[3].toLowerCase() + commandName.slice(4)) as SettingsGroupName;
}

function without<Settings extends object>(settings: Settings, names: readonly string[]): Settings {
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !names.includes(name))) as Settings;
}

/** "YYYY-MM-DD HH:mm:ss", in UTC. */
function formatClockText(date: Date): string {
  return date.toISOString().slice(0, 19).replace('T', ' ');
}

/** The operations are made from the table of groups, so the compiler is told of them here. */
const SessionWithGroups = InstrumentSession as new (device: Device) => InstrumentSession & GroupOperations;

type Group = Readonly<Record<string, unknown>>;

/**
 * Reads and writes the instrument's settings, one pair of operations per group, and keeps `config` in
 * step with what was really read and written.
 */
export class SettingsOperations extends SessionWithGroups {
  readonly savedSettings = new SavedSettings();
  /** While all settings are read, those that have come. They take the place of `config` at the end. */
  protected configBeingRead?: InstrumentConfig;

  constructor(device: Device) {
    super(device);
    for (const name of groupNames) Object.assign(this, this.#operationsOf(name));
  }

  /** The settings that the instrument will have after its next start, where `config` has those in use. */
  get savedConfig(): InstrumentConfig {
    return this.savedSettings.over(this.config);
  }

  #operationsOf(name: GroupName) {
    const { command = name, needs, refusal, changesToo } = groupOf(name);
    const key = settingsKey(`set${name}`) as SettingsGroupKey;
    const supports = () => getFirmwareSupport(this.fwVersion);
    const requireGroup = (): void => {
      if (!refusal || !needs) return;
      this.requireCommandMode();
      if (!supports()[needs]) throw new Error(refusal);
    };
    return {
      [`get${name}`]: async (options?: Options) => {
        requireGroup();
        return this.#read(`get${command}` as SettingsQuery, options);
      },
      [`set${name}`]: async (settings: Readonly<Record<string, unknown>>, options?: Options) => {
        requireGroup();
        const known = Object.fromEntries(
          Object.entries(settings).filter(([member, value]) => hasSetting(supports(), key, member, value)),
        );
        const changed = changesToo?.(known, this.config);
        return this.#write(`set${command}` as SettingsCommand, known as never, options, { changed });
      },
    };
  }

  readonly getFieldCal = (options?: Options) => this.#read('getFieldCal', options);
  /** The mode alone is sent: it is the command's one parameter. */
  readonly setFieldCal = (settings: { mode: ArgumentOf<'setFieldCal'> }, options?: Options) =>
    this.#write('setFieldCal', settings.mode, options, { written: settings });

  readonly getSpectrum = (options?: Options) => this.#read('getSpectrum', options);
  readonly setSpectrum = (bandwidth: ArgumentOf<'setSpectrum'>, options?: Options) =>
    this.#write('setSpectrum', bandwidth, options, { written: { bandwidth } });

  /** Without a date the instrument's clock is cleared. */
  async setClock(date?: Date, options?: Options) {
    const time = date ? formatClockText(date) : '';
    const result = await this.execute(() => this.protocol.setClockAsString(time), options);
    this.facts.config = { ...this.config, clockAsString: { time } };
    this.clockTextAt = Date.now();
    return result;
  }

  async #read<Name extends SettingsQuery>(name: Name, options?: Options) {
    const makeCommand = this.protocol[name] as () => InstrumentCommand<ReplyOf<Name>, false>;
    const reply = await this.execute(makeCommand, options);
    if (reply !== true) this.#change(settingsKey(name), () => reply as Group);
    return reply;
  }

  /**
   * @param written what is merged into the group, when it is not what was sent
   * @param changed what the instrument changes by itself with it: unknown until it is read again
   */
  async #write<Name extends SettingsCommand>(
    name: Name,
    sent: ArgumentOf<Name>,
    options?: Options,
    { written = sent as object, changed = {} }: { written?: object; changed?: Members } = {},
  ) {
    const makeCommand = this.protocol[name] as (argument: typeof sent) => InstrumentCommand<undefined, false>;
    const key = settingsKey(name);
    return this.changeSettings(
      { ...changed, [key]: Object.keys(written) },
      () => this.execute(() => makeCommand(sent), options),
      () => {
        this.#change(key, (group) => ({ ...group, ...written }));
        this.forget(changed);
      },
    );
  }

  /**
   * Runs a command that changes settings in use: what was saved of them stays so. Without an answer it counts as
   * accepted, since it may have been. The setup sends again what is not saved, so that it becomes certain.
   * @param note puts into `config` what is in use afterwards
   */
  protected async changeSettings<Result>(
    members: Members,
    run: () => Promise<Result>,
    note: () => void,
  ): Promise<Result> {
    const takeBack = this.savedSettings.hold(this.config, members);
    try {
      const result = await run();
      note();
      return result;
    } catch (error) {
      if (isTimeout(error) || !this.isConnected) note();
      else takeBack();
      throw error;
    }
  }

  /** They are unknown until they are read again. */
  protected forget(members: Members): void {
    for (const [key, names] of Object.entries(members)) {
      this.#change(key as SettingsGroupName, (group = {}) => {
        const rest = without(group, names);
        return Object.keys(rest).length > 0 ? rest : undefined;
      });
    }
  }

  /** A reading of all settings that began earlier may have found the value before. */
  #change(key: SettingsGroupName, change: (group?: Group) => Group | undefined): void {
    const changed = (config: InstrumentConfig): InstrumentConfig => {
      const { [key]: group, ...others } = config;
      const next = change(group);
      return next ? { ...others, [key]: next } : others;
    };
    this.facts.config = changed(this.config);
    if (this.configBeingRead?.[key]) this.configBeingRead = changed(this.configBeingRead);
  }
}
