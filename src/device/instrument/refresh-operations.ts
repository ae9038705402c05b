import { genericError, isRefused, isTimeout, LogMap } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import { anotherInstrument, refused } from '../link/errors';
import type { CommandOptions, FirmwareVersion, HardwareVersion, InstrumentConfig } from '../types';
import { isCompatibleInstrument } from './compatibility';
import { getFirmwareSupport, type FirmwareSupport } from './firmware';
import { parseFirmwareText } from './firmware-text';
import { MaintenanceOperations } from './maintenance-operations';
import { groupNames, groupOf } from './settings-groups';
import { settingsKey } from './settings-operations';

/** An instrument that has fallen silent must not hold up a connect for longer than this. */
const READ_TIMEOUT_MS = 5000;

/** An instrument that takes commands answers at once. */
const WHO_TIMEOUT_MS = 1000;

const otherQueries = ['getAll', 'getError', 'getId', 'getClockAsString', 'getProductionInfo', 'getUdp'];

/** Queries that are no settings, or that the firmware does not know. */
function configReadExclusions(supports: FirmwareSupport): string[] {
  const missing: string[] = groupNames.filter((name) => {
    const { needs, isAlwaysRead } = groupOf(name);
    return needs && !isAlwaysRead && !supports[needs];
  });
  if (!supports.supportsSpectrumBandwidth) missing.push('Spectrum');
  return [...otherQueries, ...missing.map((name) => `get${name}`)];
}

/** Reads who the instrument is, what it can do and how it is set. */
export class RefreshOperations extends MaintenanceOperations {
  /** Why the last `initialize` gave false. */
  initializeError: unknown;

  /** Checks and reads the instrument behind a new link. Never fails. */
  async initialize(): Promise<boolean> {
    if (this.device.connectionType === 'FILE') return true;
    try {
      await this.verifyCompatibility();
      await this.refreshAll();
      return true;
    } catch (error) {
      this.initializeError = error;
      return false;
    }
  }

  async verifyCompatibility(options = this.#readOptions): Promise<true> {
    const reply = await this.execute(() => this.protocol.getId(), options);
    if (!isCompatibleInstrument(reply)) {
      throw new Error('Device identity is not compatible with Korvel Talvane');
    }
    return true;
  }

  /** Of whoever is at the other end now; nothing where nobody tells. The command log doesn't show the question. */
  async askSerialNumber(): Promise<number | undefined> {
    try {
      const options = { ...this.defaultOptions, timeout: WHO_TIMEOUT_MS, isUnlogged: true };
      const reply = await this.execute(() => this.protocol.getId(), options);
      return reply === true ? undefined : reply.serialNumber || undefined; // not a number in an answer to something else
    } catch {
      return undefined;
    }
  }

  async refreshAll(): Promise<void> {
    this.requireCommandMode();
    try {
      await this.#readAll();
    } catch (error) {
      if (isRefused(error)) await this.explainFailure(error);
      throw error;
    }
  }

  async #readAll(): Promise<void> {
    await this.refreshId();
    await this.refreshFirmware();
    await this.refreshHardware();
    await this.refreshConfig();
    if (getFirmwareSupport(this.fwVersion).supportsCommunication) await this.readIp();
    await this.refreshTime();
    this.facts.settingsReads += 1;
    this.facts.hasUnreadChanges = false;
  }

  async refreshId(options = this.#readOptions) {
    const parts = { instrumentName: true, serialNumber: true };
    const reply = await this.execute(() => this.protocol.getId(parts), options);
    if (reply === true) return reply;
    const { serialNumber: known } = this.id;
    if (known !== undefined && reply.serialNumber !== known)
      throw anotherInstrument(known, reply.serialNumber);
    this.facts.id = reply;
    if (reply.serialNumber !== undefined) this.savedSettings.recall(reply.serialNumber);
    return reply;
  }

  async refreshFirmware(options = this.#readOptions): Promise<Partial<FirmwareVersion>> {
    this.requireCommandMode();
    try {
      const reply = await this.execute(() => this.protocol.getFirmware(), options);
      if (reply !== true) this.facts.fwVersion = reply;
    } catch {
      this.facts.fwVersion = await this.#readFirmwareAsText(options);
    }
    return this.fwVersion;
  }

  /** Older firmware leaves a value out, which the reply parser takes for an error. */
  async #readFirmwareAsText(options: CommandOptions): Promise<FirmwareVersion> {
    try {
      const reply = await this.device.executeStringCommandWaitAck('GETFW\r\n', options);
      if (!reply.success) throw refused();
      return parseFirmwareText(reply.textResponse);
    } catch (error) {
      await this.logCommandError('GETFW', error, false, options);
      throw error;
    }
  }

  async refreshHardware(options = this.#readOptions) {
    const { supportsBoardImuVariant } = getFirmwareSupport(this.fwVersion);
    const parts = {
      boardDigitalRevision: true,
      boardAnalogRevision: true,
      ...(supportsBoardImuVariant && { boardIMUVariant: true }),
    };
    const reply = await this.execute(() => this.protocol.getHardware(parts), options);
    if (reply !== true) this.facts.hwVersion = reply as HardwareVersion;
    return reply;
  }

  /** Reads every settings group that the firmware has. One that is refused is logged and left out. */
  async refreshConfig(options = this.#readOptions): Promise<InstrumentConfig> {
    this.requireCommandMode();
    this.configBeingRead = {};
    const excluded = configReadExclusions(getFirmwareSupport(this.fwVersion));
    for (const [name, makeCommand] of Object.entries(this.protocol)) {
      if (!/^get./.test(name) || name.endsWith('Limits') || excluded.includes(name)) continue;
      try {
        const reply = await this.execute(makeCommand as () => InstrumentCommand, options);
        if (reply !== true) this.configBeingRead = { ...this.configBeingRead, [settingsKey(name)]: reply };
      } catch (error) {
        // A late answer would be taken for the next command's.
        if (isTimeout(error)) throw error;
        await this.logCommandError(name, error, false, options);
      }
    }
    this.facts.config = this.configBeingRead;
    this.savedSettings.noteRead(this.config);
    return this.config;
  }

  async refreshTime(options = this.#readOptions): Promise<Date | undefined> {
    return this.getClock(options);
  }

  /** Nothing while the clock is not set, or cannot be read. */
  async getClock(options = this.#readOptions): Promise<Date | undefined> {
    this.requireCommandMode();
    try {
      const reply = await this.execute(() => this.protocol.getClockAsString(), options);
      if (reply === true || !reply.time) return undefined;
      this.facts.config = { ...this.config, clockAsString: reply };
      this.clockTextAt = Date.now();
      return new Date(`${reply.time.replace(' ', 'T')}Z`);
    } catch (error) {
      this.requireConnection();
      if (isTimeout(error)) throw error; // the link is dead
      if (isRefused(error)) {
        const reason = (await this.explainFailure(error, options)) ?? '';
        if (reason.toLowerCase().includes('system clock is not set')) return undefined;
      }
      void genericError(error, { code: LogMap.COMMAND_ERROR });
      return undefined;
    }
  }

  async readIp(options = this.#readOptions) {
    const reply = await this.execute(() => this.protocol.readIp(), options);
    if (reply !== true) this.facts.ip = reply;
    return reply;
  }

  get #readOptions(): CommandOptions {
    return { ...this.defaultOptions, timeout: READ_TIMEOUT_MS };
  }
}
