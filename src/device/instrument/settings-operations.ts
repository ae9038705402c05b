import type { InstrumentCommand } from '../../protocol';
import type { CommandOptions, Device, InstrumentConfig } from '../types';
import { getFirmwareSupport } from './firmware';
import { InstrumentSession } from './instrument-session';
import { hasSetting, type SettingsGroupKey } from './setting-facts';
import { groupNames, groupOf, type GroupName, type GroupOperations } from './settings-groups';
import type { ArgumentOf, CommandName, ReplyOf, SettingsGroupName, SettingsQuery } from './settings-types';

type Options = CommandOptions;
type SettingsCommand = Extract<CommandName, `set${string}`>;

/** "getFieldCal" and "setFieldCal" are kept as "fieldCal". */
export function settingsKey(commandName: string): SettingsGroupName {
  return (commandName[3].toLowerCase() + commandName.slice(4)) as SettingsGroupName;
}

/** "YYYY-MM-DD HH:mm:ss", in UTC. */
export function formatClockText(date: Date): string {
  return date.toISOString().slice(0, 19).replace('T', ' ');
}

/** The operations are made from the table of groups, so the compiler is told of them here. */
const SessionWithGroups = InstrumentSession as new (device: Device) => InstrumentSession & GroupOperations;

/**
 * Reads and writes the instrument's settings, one pair of operations per group, and keeps `config` in
 * step with what was really read and written.
 */
export class SettingsOperations extends SessionWithGroups {
  constructor(device: Device) {
    super(device);
    for (const name of groupNames) Object.assign(this, this.#operationsOf(name));
  }

  #operationsOf(name: GroupName) {
    const { command = name, needs, refusal } = groupOf(name);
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
        const known = Object.entries(settings).filter(([member, value]) =>
          hasSetting(supports(), key, member, value),
        );
        return this.#write(`set${command}` as SettingsCommand, Object.fromEntries(known) as never, options);
      },
    };
  }

  readonly getFieldCal = (options?: Options) => this.#read('getFieldCal', options);
  /** The mode alone is sent: it is the command's one parameter. */
  readonly setFieldCal = (settings: { mode: ArgumentOf<'setFieldCal'> }, options?: Options) =>
    this.#write('setFieldCal', settings.mode, options, settings);

  readonly getSpectrum = (options?: Options) => this.#read('getSpectrum', options);
  readonly setSpectrum = (bandwidth: ArgumentOf<'setSpectrum'>, options?: Options) =>
    this.#write('setSpectrum', bandwidth, options, { bandwidth });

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
    if (reply !== true) this.facts.config = { ...this.config, [settingsKey(name)]: reply };
    return reply;
  }

  /** @param written what is merged into the group, when it is not what was sent */
  async #write<Name extends SettingsCommand>(
    name: Name,
    sent: ArgumentOf<Name>,
    options?: Options,
    written: object = sent as object,
  ) {
    const makeCommand = this.protocol[name] as (argument: typeof sent) => InstrumentCommand<undefined, false>;
    const result = await this.execute(() => makeCommand(sent), options);
    const key = settingsKey(name);
    this.facts.config = { ...this.config, [key]: { ...this.config[key], ...written } } as InstrumentConfig;
    return result;
  }
}
