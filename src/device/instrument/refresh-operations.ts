import { genericError, isRefused, isTimeout, LogMap, reportFailure } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import { anotherInstrument, refused } from '../link/errors';
import type { CommandOptions, FirmwareVersion, HardwareVersion, InstrumentConfig } from '../types';
import { isCompatibleInstrument } from './compatibility';
import { getFirmwareSupport, type FirmwareSupport } from './firmware';
import { parseFirmwareText } from './firmware-text';
import type { InstrumentFacts } from './instrument-facts';
import { failedCommand, type InstrumentSession } from './instrument-session';
import type { SavedSettings } from './saved-settings';
import { groupNames, groupOf } from './settings-groups';
import { settingsKey } from './settings-operations';
import { settingsQueries } from './settings-queries';

/** An instrument that has fallen silent must not hold up a connect for longer than this. */
const readOptions: CommandOptions = { timeout: 5000 };

/** An instrument that takes commands answers at once. */
const WHO_TIMEOUT_MS = 1000;

/** The settings that this firmware has. Some older one answers all the same, and is asked. */
function queriesFor(supports: FirmwareSupport) {
  const missing: string[] = groupNames.filter((name) => {
    const { needs, isAlwaysRead } = groupOf(name);
    return needs && !isAlwaysRead && !supports[needs];
  });
  if (!supports.supportsSpectrumBandwidth) missing.push('Spectrum');
  return settingsQueries.filter((name) => !missing.includes(name.slice('get'.length)));
}

/** Reads who the instrument is, what it can do and how it is set. */
export function createRefreshOperations(
  facts: InstrumentFacts,
  savedSettings: SavedSettings,
  {
    device,
    protocol,
    execute,
    requireConnection,
    requireCommandMode,
    explainFailure,
    tellFailure,
  }: InstrumentSession,
) {
  /** Checks and reads the instrument behind a new link. Never fails. */
  async function initialize(): Promise<boolean> {
    if (device.connectionType === 'FILE') return true;
    try {
      await verifyCompatibility();
      await refreshAll();
      return true;
    } catch (error) {
      facts.initializeError = error;
      return false;
    }
  }

  async function verifyCompatibility(options = readOptions): Promise<true> {
    const reply = await execute(() => protocol.getId(), options);
    if (!isCompatibleInstrument(reply)) {
      throw new Error('Device identity is not compatible with Korvel Talvane');
    }
    return true;
  }

  /** Of whoever is at the other end now; nothing where nobody tells. The command log doesn't show the question. */
  async function askSerialNumber(): Promise<number | undefined> {
    try {
      const options = { timeout: WHO_TIMEOUT_MS, isUnlogged: true };
      const reply = await execute(() => protocol.getId(), options);
      return reply === true ? undefined : reply.serialNumber || undefined; // not a number in an answer to something else
    } catch {
      return undefined;
    }
  }

  async function refreshAll(): Promise<void> {
    requireCommandMode();
    try {
      await readAll();
    } catch (error) {
      if (isRefused(error)) await explainFailure(error);
      throw error;
    }
  }

  async function readAll(): Promise<void> {
    await refreshId();
    await refreshFirmware();
    await refreshHardware();
    await refreshConfig();
    if (getFirmwareSupport(facts.fwVersion).supportsCommunication) await readIp();
    await getClock();
    facts.settingsReads += 1;
    facts.hasUnreadChanges = false;
  }

  async function refreshId(options = readOptions) {
    const parts = { instrumentName: true, serialNumber: true };
    const reply = await execute(() => protocol.getId(parts), options);
    if (reply === true) return reply;
    const { serialNumber: known } = facts.id;
    if (known !== undefined && reply.serialNumber !== known)
      throw anotherInstrument(known, reply.serialNumber);
    facts.id = reply;
    if (reply.serialNumber !== undefined) savedSettings.recall(reply.serialNumber);
    return reply;
  }

  async function refreshFirmware(options = readOptions): Promise<Partial<FirmwareVersion>> {
    requireCommandMode();
    try {
      const reply = await execute(() => protocol.getFirmware(), options);
      if (reply !== true) facts.fwVersion = reply;
    } catch {
      facts.fwVersion = await readFirmwareAsText(options);
    }
    return facts.fwVersion;
  }

  /** Fails where nothing more can be read. */
  async function logFailure(name: string, error: unknown, options: CommandOptions): Promise<void> {
    requireCommandMode();
    await tellFailure(error, failedCommand(name), { isOnlyLogged: true, options });
  }

  /** Older firmware leaves a value out, which the reply parser takes for an error. */
  async function readFirmwareAsText(options: CommandOptions): Promise<FirmwareVersion> {
    try {
      const reply = await device.executeStringCommandWaitAck('GETFW\r\n', options);
      if (!reply.success) throw refused('GETFW: ERROR');
      return parseFirmwareText(reply.textResponse);
    } catch (error) {
      await logFailure('GETFW', error, options);
      throw error;
    }
  }

  async function refreshHardware(options = readOptions) {
    const { supportsBoardImuVariant } = getFirmwareSupport(facts.fwVersion);
    const parts = {
      boardDigitalRevision: true,
      boardAnalogRevision: true,
      ...(supportsBoardImuVariant && { boardIMUVariant: true }),
    };
    const reply = await execute(() => protocol.getHardware(parts), options);
    if (reply !== true) facts.hwVersion = reply as HardwareVersion;
    return reply;
  }

  /** Reads every settings group that the firmware has. One that is refused is logged and left out. */
  async function refreshConfig(options = readOptions): Promise<InstrumentConfig> {
    requireCommandMode();
    facts.configBeingRead = {};
    for (const name of queriesFor(getFirmwareSupport(facts.fwVersion))) {
      try {
        const reply = await execute(protocol[name] as () => InstrumentCommand, options);
        if (reply !== true) facts.configBeingRead = { ...facts.configBeingRead, [settingsKey(name)]: reply };
      } catch (error) {
        // A late answer would be taken for the next command's.
        if (isTimeout(error)) throw error;
        await logFailure(name, error, options);
      }
    }
    facts.config = facts.configBeingRead;
    savedSettings.noteRead(facts.config);
    return facts.config;
  }

  /** Nothing while the clock is not set, or cannot be read. */
  async function getClock(options = readOptions): Promise<Date | undefined> {
    requireCommandMode();
    try {
      const reply = await execute(() => protocol.getClockAsString(), options);
      if (reply === true || !reply.time) return undefined;
      facts.config = { ...facts.config, clockAsString: reply };
      facts.clockTextAt = Date.now();
      return new Date(`${reply.time.replace(' ', 'T')}Z`);
    } catch (error) {
      requireConnection();
      if (isTimeout(error)) throw error; // the link is dead
      if (isRefused(error)) {
        const reason = (await explainFailure(error, options)) ?? '';
        if (reason.toLowerCase().includes('system clock is not set')) return undefined;
      }
      void genericError(error, { code: LogMap.COMMAND_ERROR });
      return undefined;
    }
  }

  async function readIp(options = readOptions) {
    const reply = await execute(() => protocol.readIp(), options);
    if (reply !== true) facts.ip = reply;
    return reply;
  }

  /** Whatever happened may have changed settings, or kept them from being read. A failure is told with its name. */
  async function readAfter(event: string): Promise<void> {
    if (await initialize()) return;
    if (isRefused(facts.initializeError)) await device.activity.ask().catch(() => {}); // it may measure again
    if (!device.isConnected || device.isStreaming) return;
    void reportFailure(facts.initializeError, {
      code: LogMap.COMMAND_ERROR,
      message: `${event}, but the settings could not be read again`,
    });
  }

  return {
    initialize,
    askSerialNumber,
    refreshAll,
    refreshId,
    refreshFirmware,
    getClock,
    readIp,
    readAfter,
  };
}
