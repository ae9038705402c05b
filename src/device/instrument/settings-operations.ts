import { clockOffset, isTimeout } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import { isNotSent } from '../errors';
import type { CommandOptions } from '../types';
import { differencesOf, sendAndCheck, wrongSettingsError } from './checked-settings';
import { getFirmwareSupport } from './firmware';
import type { InstrumentFacts } from './instrument-facts';
import type { InstrumentSession } from './instrument-session';
import { askUntilConfirmed } from './repeated-questions';
import { isSecret, type Members, type SavedSettings } from './saved-settings';
import { hasSetting } from './setting-facts';
import {
  groupOf,
  namesOf,
  settingsGroupKeys,
  type GroupOperations,
  type SettingsGroupKey,
  type SettingsToSend,
} from './settings-groups';
import type { SettingsQuery } from './settings-queries';
import type { ArgumentOf, CommandName, ConfigName, InstrumentConfig, ReplyOf } from './settings-types';

type Options = CommandOptions;
type Group = Readonly<Record<string, unknown>>;
type SettingsCommand = Extract<CommandName, `set${string}`>;

/** Returns the name in `config`: "fieldCal" for "getFieldCal" and "setFieldCal". */
export function configNameFor(commandName: string): ConfigName {
  return (commandName[3].toLowerCase() + commandName.slice(4)) as ConfigName;
}

function without<Settings extends object>(settings: Settings, names: readonly string[]): Settings {
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !names.includes(name))) as Settings;
}

/** Formats a date as "YYYY-MM-DD HH:mm:ss" in UTC. */
function formatClockText(date: Date): string {
  return date.toISOString().slice(0, 19).replace('T', ' ');
}

/**
 * Reads and writes the instrument's settings, with one pair of operations for each group, and updates `config`
 * with the values that were really read and written.
 */
export function createSettingsOperations(
  facts: InstrumentFacts,
  savedSettings: SavedSettings,
  { device, protocol, execute, requireCommandMode }: InstrumentSession,
) {
  function operationsOf(key: SettingsGroupKey) {
    const { needs, refusal, changesToo } = groupOf(key);
    const names = namesOf(key);
    const supports = () => getFirmwareSupport(facts.fwVersion);
    const requireGroup = (): void => {
      if (!refusal || !needs) return;
      requireCommandMode();
      if (!supports()[needs]) throw new Error(refusal);
    };
    return {
      [names.read]: async (options?: Options) => {
        requireGroup();
        return read(names.getCommand, options);
      },
      [names.write]: async (settings: Readonly<Record<string, unknown>>, options?: Options) => {
        requireGroup();
        const known = Object.fromEntries(
          Object.entries(settings).filter(([member, value]) => hasSetting(supports(), key, member, value)),
        );
        const changed = changesToo?.(known, facts.config);
        return write(names.setCommand, known as never, options, { changed });
      },
    };
  }

  const getFieldCal = (options?: Options) => read('getFieldCal', options);
  /** Only the mode is sent: the command has no other parameter. */
  const setFieldCal = (settings: { mode: ArgumentOf<'setFieldCal'> }, options?: Options) =>
    write('setFieldCal', settings.mode, options, { written: settings });

  const getSpectrum = (options?: Options) => read('getSpectrum', options);
  const setSpectrum = (bandwidth: ArgumentOf<'setSpectrum'>, options?: Options) =>
    write('setSpectrum', bandwidth, options, { written: { bandwidth } });

  /** Without a date, this clears the instrument's clock. */
  async function setClock(date?: Date, options?: Options) {
    const time = date ? formatClockText(date) : '';
    const result = await execute(() => protocol.setClockAsString(time), options);
    facts.config = { ...facts.config, clockAsString: { time } };
    facts.clockTextAt = Date.now();
    facts.clockTextOffset = clockOffset();
    return result;
  }

  function ask<Name extends SettingsQuery>(name: Name, options?: Options) {
    return execute(protocol[name] as () => InstrumentCommand<ReplyOf<Name>, false>, options);
  }

  async function read<Name extends SettingsQuery>(name: Name, options?: Options) {
    const reply = await ask(name, options);
    if (reply !== true) changeGroup(configNameFor(name), () => reply as Group);
    return reply;
  }

  /**
   * Makes sure that `config` contains the real values of the group. Call this before sending back values that the user has not
   * changed: another program can have changed them, and a damaged answer over a serial line can contain a wrong digit.
   * @returns the names of settings that the instrument changes all the time
   */
  async function confirmSettings(key: SettingsGroupKey, options?: Options): Promise<readonly string[]> {
    const { config: name, getCommand: query } = namesOf(key);
    if (device.connectionType !== 'UART') {
      await read(query, options);
      return [];
    }
    const askGroup = async () => {
      const reply = await ask(query, options);
      if (reply === true) throw new Error('The instrument has sent no values');
      return reply as Group;
    };
    const { values, changing } = await askUntilConfirmed(askGroup, facts.config[name] as Group | undefined);
    changeGroup(name, () => values);
    return changing;
  }

  /**
   * Sends settings that will be saved. Over a serial line, also checks what has arrived: if this fails, the instrument may be
   * using wrong values, which must not be saved.
   */
  async function sendSettings<Key extends SettingsGroupKey>(
    key: Key,
    settings: SettingsToSend<Key>,
    options?: Options,
  ): Promise<true> {
    const names = namesOf<SettingsGroupKey>(key);
    const sent = settings as Group;
    const send = () => operations[names.write](sent as never, options);
    const used = () => (facts.config[names.config] ?? {}) as Group;
    const findDifferences = async (withChanging = false) => {
      const before = used();
      const changing = await confirmSettings(key, options);
      const isChecked = ([name]: [string, unknown]) =>
        name in sent && !isSecret(name) && (withChanging || !changing.includes(name));
      return differencesOf(Object.fromEntries(Object.entries(used()).filter(isChecked)), before);
    };
    if (device.connectionType !== 'UART') await send();
    else if (!(await sendAndCheck(send, findDifferences))) throw wrongSettingsError();
    return true;
  }

  /**
   * @param written the values to merge into the group, if they differ from the sent values
   * @param changed settings that the instrument changes automatically: they are unknown until they are read again
   */
  async function write<Name extends SettingsCommand>(
    name: Name,
    sent: ArgumentOf<Name>,
    options?: Options,
    { written = sent as object, changed = {} }: { written?: object; changed?: Members } = {},
  ) {
    const makeCommand = protocol[name] as (argument: typeof sent) => InstrumentCommand<undefined, false>;
    const key = configNameFor(name);
    return changeSettings(
      { ...changed, [key]: Object.keys(written) },
      () => execute(() => makeCommand(sent), options),
      () => {
        changeGroup(key, (group) => ({ ...group, ...written }));
        forget(changed);
      },
    );
  }

  /**
   * Runs a command that changes current settings, but not the saved ones. If no answer arrives, a command that was sent is
   * assumed to have been accepted. The settings then count as unsaved, and the next "Set" sends them again.
   * @param note updates `config` with the new current settings
   */
  async function changeSettings<Result>(
    members: Members,
    run: () => Promise<Result>,
    note: () => void,
  ): Promise<Result> {
    const takeBack = savedSettings.hold(facts.config, members);
    try {
      const result = await run();
      note();
      return result;
    } catch (error) {
      if ((isTimeout(error) && !isNotSent(error)) || !device.isConnected) note();
      else takeBack();
      throw error;
    }
  }

  /** Marks the settings as unknown until they are read again. */
  function forget(members: Members): void {
    for (const [key, names] of Object.entries(members)) {
      changeGroup(key as ConfigName, (group = {}) => {
        const rest = without(group, names);
        return Object.keys(rest).length > 0 ? rest : undefined;
      });
    }
  }

  /** While all settings are being read, also changes the new copy: the group may have been read before the change. */
  function changeGroup(key: ConfigName, change: (group?: Group) => Group | undefined): void {
    const changed = (config: InstrumentConfig): InstrumentConfig => {
      const { [key]: group, ...others } = config;
      const next = change(group);
      return next ? { ...others, [key]: next } : others;
    };
    facts.config = changed(facts.config);
    if (facts.configBeingRead?.[key]) facts.configBeingRead = changed(facts.configBeingRead);
  }

  const operations = Object.assign({}, ...settingsGroupKeys.map(operationsOf)) as GroupOperations;

  return {
    ...operations,
    getFieldCal,
    setFieldCal,
    getSpectrum,
    setSpectrum,
    setClock,
    confirmSettings,
    sendSettings,
    changeSettings,
    forget,
  };
}

export type SettingsOperations = ReturnType<typeof createSettingsOperations>;
