import { LogMap, maskSecrets, reportFailure } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import { refused } from '../link/errors';
import { scriptLines } from '../link/script-lines';
import type { AckResult, CommandOptions, RecordingFile, TextCommandOptions } from '../types';
import { membersIn } from './saved-settings';
import { SettingsOperations } from './settings-operations';
import type { ArgumentOf } from './settings-types';
import { changedByLine, erasesRecorder, isRestartLine, savedByLine } from './written-lines';

/** Formatting takes minutes on a large recorder. */
const FORMAT_TIMEOUT_MS = 30 * 60_000;
const SAVE_TIMEOUT_MS = 5000;
/** Of the commands that change settings, in use or saved. */
const settingsWords = /set|save|restore/i;

/** Saving and resetting, files and logs, scripts, and what can be changed while the instrument measures. */
export class MaintenanceOperations extends SettingsOperations {
  async saveSettings(groups: ArgumentOf<'saveSettings'> = { all: true }, options?: CommandOptions) {
    const result = await this.execute(() => this.protocol.saveSettings(groups), {
      timeout: SAVE_TIMEOUT_MS,
      ...options,
    });
    this.savedSettings.noteSaved(groups);
    return result;
  }

  async restoreSettings(groups: ArgumentOf<'restoreSettings'> = { all: true }, options?: CommandOptions) {
    return this.execute(() => this.protocol.restoreSettings(groups), options);
  }

  async setDefault(groups: ArgumentOf<'setDefault'> = { all: true }, options?: CommandOptions) {
    const members = membersIn(groups, this.config);
    return this.changeSettings(
      members,
      () => this.execute(() => this.protocol.setDefault(groups), options),
      () => this.forget(members),
    );
  }

  async listFiles(choice?: ArgumentOf<'listFiles'>, options?: CommandOptions) {
    return this.execute(() => this.protocol.listFiles(choice), options);
  }

  /** Erases everything that the instrument has recorded. */
  async format(options?: CommandOptions) {
    return this.#whileErasing(
      this.execute(() => this.protocol.format(), { timeout: FORMAT_TIMEOUT_MS, ...options }),
    );
  }

  async #whileErasing<Result>(erasing: Promise<Result>): Promise<Result> {
    this.facts.isErasing = true;
    try {
      return await erasing;
    } finally {
      this.facts.isErasing = false;
      this.facts.erasures += 1; // without an answer it may have been done all the same
    }
  }

  async clearAssert(options?: CommandOptions) {
    return this.execute(() => this.protocol.clearAssert(), options);
  }

  async clearSyslog(options?: CommandOptions) {
    return this.execute(() => this.protocol.clearSyslog(), options);
  }

  async reboot(options?: CommandOptions) {
    const result = await this.device.executeCommand(this.protocol.reboot(), options);
    this.savedSettings.noteRestart();
    return result;
  }

  /** The instrument's configuration as command lines. */
  async getConfigScript(timeout = 6000): Promise<string[]> {
    this.requireCommandMode();
    const reply = await this.device.executeStringCommandWaitAck('LISTCFG\r\n', { timeout, wholeReply: true });
    if (!reply.success) throw refused();
    return reply.textResponse
      .split(/\r?\n/)
      .map((line) => line.trim())
      .filter((line) => line !== '' && line !== 'OK');
  }

  /** Sends a command as somebody has written it. Its settings are known again when all have been read. */
  async sendWrittenLine(line: string, options?: TextCommandOptions): Promise<AckResult> {
    const takeBack = this.savedSettings.hold(this.config, changedByLine(line, this.config));
    let isRefused = false;
    try {
      const reply = await (erasesRecorder(line)
        ? this.#whileErasing(this.#sendLine(line, { ...options, timeout: FORMAT_TIMEOUT_MS }))
        : this.#sendLine(line, options));
      isRefused = !reply.success;
      if (isRefused) takeBack();
      else if (isRestartLine(line)) this.savedSettings.noteRestart();
      else this.savedSettings.noteSaved(savedByLine(line));
      return reply;
    } finally {
      // Without an answer it may have been taken all the same.
      if (!isRefused && settingsWords.test(line)) this.facts.hasUnreadChanges = true;
    }
  }

  readonly #sendLine = (line: string, options?: TextCommandOptions) =>
    this.device.executeStringCommandWaitAck(line, options);

  /** Sends a script line by line, up to the first that fails; that one is reported. Throws when none can be sent. */
  async runScript(script: string, timeout = 2000): Promise<boolean> {
    this.requireCommandMode();
    const lines = scriptLines(script);
    if (lines.length === 0) throw new Error('The script holds no command');
    for (const line of lines) {
      try {
        const reply = await this.sendWrittenLine(`${line}\r\n`, { waitBefore: 20, timeout });
        if (!reply.success) throw refused('CLI command failed');
      } catch (error) {
        const message = await this.describeFailure(maskSecrets(line), error);
        await reportFailure(error, { code: LogMap.COMMAND_ERROR, message });
        return false;
      }
    }
    return true;
  }

  readonly updateWaterTrack = (settings: ArgumentOf<'updateWaterTrack'>) =>
    this.#writeLive(() => this.protocol.updateWaterTrack(settings));
  readonly updatePosition = (position: ArgumentOf<'updatePos'>) =>
    this.#writeLive(() => this.protocol.updatePos(position));
  readonly applyTag = (name: string) => this.#writeLive(() => this.protocol.applyTag(name));
  readonly applyAhrs = (type: ArgumentOf<'applyAhrs'>) =>
    this.#writeLive(() => this.protocol.applyAhrs(type));
  readonly applyNav = (useWaterTrack: ArgumentOf<'applyNav'>) =>
    this.#writeLive(() => this.protocol.applyNav(useWaterTrack));

  /** Turns a simulated, valid bottom track on or off. */
  async generateBottomTrack(state: 'on' | 'off'): Promise<true> {
    this.requireConnection();
    await this.device.executeStringCommand(`meravocmd,generate_bt_${state}\r\n`);
    return true;
  }

  /** While the instrument measures its data fills the link, so no reply is waited for. */
  async #writeLive(makeCommand: () => InstrumentCommand): Promise<true> {
    this.requireConnection();
    await this.device.executeStringCommand(`${makeCommand().commandString}\r\n`);
    return true;
  }

  async executeStringCommand(text: string, options?: TextCommandOptions): Promise<void> {
    await this.device.executeStringCommand(text, options);
  }

  startRecorder(file: RecordingFile): void {
    this.device.startRecorder(file);
  }

  async stopRecorder(): Promise<void> {
    await this.device.stopRecorder();
  }
}
