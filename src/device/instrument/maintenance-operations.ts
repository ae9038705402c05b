import { watch } from 'vue';
import { maskSecrets } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import { refusedError } from '../errors';
import { scriptLines } from '../link/script-lines';
import type { AckResult, CommandOptions, TextCommandOptions } from '../types';
import type { InstrumentFacts } from './instrument-facts';
import { failedCommand, type InstrumentSession } from './instrument-session';
import { askUntilConfirmed } from './repeated-questions';
import { membersIn, type SavedSettings } from './saved-settings';
import type { SettingsOperations } from './settings-operations';
import type { ArgumentOf } from './settings-types';
import { changedByLine, erasesRecorder, isRestartLine, savedByLine } from './written-lines';

/** Formatting takes minutes on a large recorder. */
const FORMAT_TIMEOUT_MS = 30 * 60_000;
const SAVE_TIMEOUT_MS = 5000;
/** A serial line can lose the command. Until the timeout, no other command can be sent. */
const REBOOT_TIMEOUT_MS = 10_000;
/** Matches commands that change current or saved settings. */
const settingsWords = /set|save|restore/i;

/** Operations for saving and resetting, files and logs, scripts, and changes during a measurement. */
export function createMaintenanceOperations(
  facts: InstrumentFacts,
  savedSettings: SavedSettings,
  { device, protocol, execute, requireConnection, requireCommandMode, explainAndReport }: InstrumentSession,
  { changeSettings, forget }: Pick<SettingsOperations, 'changeSettings' | 'forget'>,
) {
  async function saveSettings(groups: ArgumentOf<'saveSettings'> = { all: true }, options?: CommandOptions) {
    const result = await execute(() => protocol.saveSettings(groups), {
      timeout: SAVE_TIMEOUT_MS,
      ...options,
    });
    savedSettings.noteSaved(groups);
    return result;
  }

  async function restoreSettings(
    groups: ArgumentOf<'restoreSettings'> = { all: true },
    options?: CommandOptions,
  ) {
    return execute(() => protocol.restoreSettings(groups), options);
  }

  async function setDefault(groups: ArgumentOf<'setDefault'> = { all: true }, options?: CommandOptions) {
    const members = membersIn(groups, facts.config);
    return changeSettings(
      members,
      () => execute(() => protocol.setDefault(groups), options),
      () => forget(members),
    );
  }

  async function listFiles(choice?: ArgumentOf<'listFiles'>, options?: CommandOptions) {
    return execute(() => protocol.listFiles(choice), options);
  }

  /** Erases all recordings on the instrument. */
  async function format(options?: CommandOptions) {
    return whileErasing((signal) =>
      execute(() => protocol.format(), { timeout: FORMAT_TIMEOUT_MS, ...options, signal }),
    );
  }

  /** An instrument that restarts while it is erasing never answers: the wait ends when it accepts commands again. */
  async function whileErasing<Result>(erase: (restarted: AbortSignal) => Promise<Result>): Promise<Result> {
    const restart = new AbortController();
    const unwatch = watch(
      device.state.isRestarting,
      (isRestarting) => {
        if (!isRestarting) restart.abort();
      },
      { flush: 'sync' },
    );
    facts.isErasing = true;
    try {
      return await erase(restart.signal);
    } catch (error) {
      throw restart.signal.aborted ? new Error('The instrument has restarted') : error;
    } finally {
      unwatch();
      facts.isErasing = false;
      facts.erasures += 1; // without an answer, the recorder may have been erased anyway
    }
  }

  async function clearAssert(options?: CommandOptions) {
    return execute(() => protocol.clearAssert(), options);
  }

  async function clearSyslog(options?: CommandOptions) {
    return execute(() => protocol.clearSyslog(), options);
  }

  async function reboot(options?: CommandOptions) {
    const result = await device.executeCommand(protocol.reboot(), { timeout: REBOOT_TIMEOUT_MS, ...options });
    savedSettings.noteRestart();
    return result;
  }

  /** Returns the instrument's configuration as command lines. */
  async function getConfigScript(timeout = 6000): Promise<string[]> {
    const read = () => readConfigScript(timeout);
    return device.connectionType === 'UART' ? Object.values((await askUntilConfirmed(read)).values) : read();
  }

  async function readConfigScript(timeout: number): Promise<string[]> {
    requireCommandMode();
    const reply = await device.executeStringCommandWaitAck('LISTCFG\r\n', { timeout, wholeReply: true });
    if (!reply.success) throw refusedError('LISTCFG: ERROR');
    return reply.textResponse
      .split(/\r?\n/)
      .map((line) => line.trim())
      .filter((line) => line !== '' && line !== 'OK');
  }

  /** Sends a typed command. The settings that it changes are unknown until all settings have been read again. */
  async function sendWrittenLine(line: string, options?: TextCommandOptions): Promise<AckResult> {
    if (device.state.isTransparent.value) return sendLine(line, options); // the line goes to the unit inside
    if (device.state.mode.value === 'standard') savedSettings.noteMeasurement(false);
    const takeBack = savedSettings.hold(facts.config, changedByLine(line, facts.config));
    const isMeasuring = device.isStreaming; // during a measurement, the OK can be the answer to a tag
    let isRefused = false;
    try {
      const reply = await (erasesRecorder(line)
        ? whileErasing((signal) => sendLine(line, { ...options, timeout: FORMAT_TIMEOUT_MS, signal }))
        : sendLine(line, options));
      isRefused = !reply.success;
      if (isRefused) takeBack();
      else if (!isRestartLine(line)) savedSettings.noteSaved(savedByLine(line));
      else if (!isMeasuring) savedSettings.noteRestart();
      return reply;
    } finally {
      // Without an answer, the command may have been accepted anyway.
      if (!isRefused && settingsWords.test(line)) facts.hasUnreadChanges = true;
    }
  }

  const sendLine = (line: string, options?: TextCommandOptions) =>
    device.executeStringCommandWaitAck(line, options);

  /** Sends a script line by line, up to the first failed line, which is reported. Throws if no line can be sent. */
  async function runScript(script: string, timeout = 2000): Promise<boolean> {
    requireCommandMode();
    const lines = scriptLines(script);
    if (lines.length === 0) throw new Error('The script contains no commands');
    for (const line of lines) {
      try {
        const reply = await sendWrittenLine(`${line}\r\n`, { timeout });
        if (!reply.success) throw refusedError('CLI command failed');
      } catch (error) {
        await explainAndReport(error, failedCommand(maskSecrets(line), 'CLI command failed'));
        return false;
      }
    }
    return true;
  }

  const updateWaterTrack = (settings: ArgumentOf<'updateWaterTrack'>) =>
    writeLive(() => protocol.updateWaterTrack(settings));
  const updatePosition = (position: ArgumentOf<'updatePos'>) => writeLive(() => protocol.updatePos(position));
  const applyTag = (name: string) => writeLive(() => protocol.applyTag(name));
  const applyAhrs = (type: ArgumentOf<'applyAhrs'>) => writeLive(() => protocol.applyAhrs(type));
  const applyNav = (useWaterTrack: ArgumentOf<'applyNav'>) =>
    writeLive(() => protocol.applyNav(useWaterTrack));

  /** Turns a simulated, valid bottom track on or off. */
  async function generateBottomTrack(state: 'on' | 'off'): Promise<true> {
    requireConnection();
    await device.executeStringCommand(`meravocmd,generate_bt_${state}\r\n`);
    return true;
  }

  /** During a measurement, data fills the connection, so this doesn't wait for a reply. */
  async function writeLive(makeCommand: () => InstrumentCommand): Promise<true> {
    requireConnection();
    await device.executeStringCommand(`${makeCommand().commandString}\r\n`);
    return true;
  }

  return {
    saveSettings,
    restoreSettings,
    setDefault,
    listFiles,
    format,
    clearAssert,
    clearSyslog,
    reboot,
    getConfigScript,
    sendWrittenLine,
    runScript,
    updateWaterTrack,
    updatePosition,
    applyTag,
    applyAhrs,
    applyNav,
    generateBottomTrack,
  };
}
