import { clockOffset, genericError, isRefused, isTimeout, LogMap, reportFailure } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import type { FirstData } from '../connection/first-data';
import { differentInstrumentError, foreignDeviceError, refusedError } from '../errors';
import type { CommandOptions, FirmwareVersion, HardwareVersion } from '../types';
import { isCompatibleInstrument } from './compatibility';
import { getFirmwareSupport, type FirmwareSupport } from './firmware';
import { parseFirmwareText } from './firmware-text';
import type { InstrumentFacts } from './instrument-facts';
import { failedCommand, type InstrumentSession } from './instrument-session';
import { askTwice, askUntilConfirmed } from './repeated-questions';
import type { SavedSettings } from './saved-settings';
import { groupOf, namesOf, settingsGroupKeys } from './settings-groups';
import { configNameFor } from './settings-operations';
import { settingsQueries, type SettingsQuery } from './settings-queries';
import type { InstrumentConfig } from './settings-types';

const READ_TIMEOUT_MS = 5000;
/** Each read has a timeout, so that an instrument that stops responding doesn't delay connecting for long. */
const readOptions: CommandOptions = { timeout: READ_TIMEOUT_MS };

/** Limits the time for the whole answer. The limit for silence is checked late, and other data extends it. */
const withTimeLimit = <Command extends InstrumentCommand>(
  command: Command,
  timeout = READ_TIMEOUT_MS,
): Command => ({ ...command, timeout });

/** An instrument that accepts commands answers ID immediately. */
const PROMPT_ANSWER_MS = 1000;

/** Returns the queries for this firmware. Some groups are always read, since some older firmware answers too. */
function queriesFor(supports: FirmwareSupport) {
  const missingGroups = settingsGroupKeys.filter((key) => {
    const { needs, isAlwaysRead } = groupOf(key);
    return needs && !isAlwaysRead && !supports[needs];
  });
  const missing: SettingsQuery[] = missingGroups.map((key) => namesOf(key).getCommand);
  if (!supports.supportsSpectrumBandwidth) missing.push('getSpectrum');
  return settingsQueries.filter((name) => !missing.includes(name));
}

/** Maximum number of times that a new connection sends ID while other answers arrive. */
const MAX_QUESTIONS = 5;

/** Operations that read the instrument's identity, versions and settings. */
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
    explainAndReport,
  }: InstrumentSession,
  firstData?: FirstData,
) {
  /** The answer that has shown that the instrument is compatible. */
  let verified: InstrumentFacts['id'] | undefined;
  /** ID was sent more than once: the last answer can still arrive. */
  let isOutOfStep = false;

  /** Checks and reads the instrument of a new connection. Never throws. */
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
    let questions = 0;
    const ask = () => {
      questions++;
      return askWho(options);
    };
    await askTwice(async () => {
      let reply = await ask();
      // An OK alone is the answer to a command that was sent over a serial line before it was opened again.
      while (reply === true && questions < MAX_QUESTIONS) reply = await ask();
      if (!isCompatibleInstrument(reply)) {
        throw new Error('Device identity is not compatible with Korvel Talvane');
      }
      if (reply !== true) verified = reply;
    });
    isOutOfStep = questions > 1;
    return true;
  }

  /** Sends ID with a limit for the total time, since another device can send text without end. */
  async function askWho(options: CommandOptions) {
    try {
      return await execute(() => withTimeLimit(protocol.getId()), options);
    } catch (error) {
      const isForeign = !isRefused(error) && (await firstData?.isForeign(true));
      if (isForeign && device.isConnected) throw foreignDeviceError();
      throw error;
    }
  }

  /** Returns the serial number of the device that is connected now, or undefined without an answer. Not shown in the command log. */
  async function askSerialNumber(): Promise<number | undefined> {
    try {
      const options = { timeout: PROMPT_ANSWER_MS, isUnlogged: true };
      const ask = () => execute(() => protocol.getId(), options);
      // Moving the cable can leave a few bytes in front of the question, which is then refused.
      const reply = await ask().catch((error: unknown) => {
        if (!isRefused(error)) throw error;
        return ask();
      });
      return reply === true ? undefined : reply.serialNumber || undefined;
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
    await unlessUnanswered('GETFW', refreshFirmware);
    await unlessUnanswered('GETHW', () => askTwice(() => refreshHardware()));
    await refreshConfig();
    if (getFirmwareSupport(facts.fwVersion).supportsCommunication) {
      await unlessUnanswered('READIP', () => askTwice(() => readIp()));
    }
    await getClock();
    facts.settingsReads += 1;
    facts.hasUnreadChanges = false;
    facts.isOutdated = false;
  }

  /** Skips a read that has no answer: one unit of the instrument may have failed, but the rest can still be read. */
  async function unlessUnanswered(name: string, read: () => Promise<unknown>): Promise<void> {
    try {
      await read();
    } catch (error) {
      if (!isTimeout(error)) throw error;
      await passOver(name, error, readOptions);
    }
  }

  /** Logs a failure, but throws it again if the instrument no longer responds. */
  async function passOver(name: string, error: unknown, options: CommandOptions): Promise<void> {
    if (isTimeout(error) && !(await device.isResponding())) throw error;
    await logFailure(name, error, options);
  }

  /**
   * Fails if a different instrument is connected now: a serial cable can be moved without interrupting the connection. Must be
   * called before temporary settings are replaced by the original ones.
   */
  async function refreshId(options = readOptions) {
    const parts = { instrumentName: true, serialNumber: true };
    const { serialNumber: known } = facts.id;
    const ask = async (): Promise<InstrumentFacts['id']> => {
      const reply = await execute(() => protocol.getId(parts), options);
      return reply === true ? {} : reply;
    };
    const { values: id, changing } = await askUntilConfirmed(ask, known === undefined ? verified : facts.id);
    if (changing.includes('serialNumber'))
      throw new Error('Each reply to ID contains a different serial number');
    if (known !== undefined && id.serialNumber !== known)
      throw differentInstrumentError(known, id.serialNumber);
    facts.id = id;
    if (id.serialNumber === undefined) return id;
    device.setSerialNumber(id.serialNumber, isOutOfStep);
    isOutOfStep = false;
    savedSettings.recall(id.serialNumber);
    return id;
  }

  async function refreshFirmware(options = readOptions): Promise<Partial<FirmwareVersion>> {
    requireCommandMode();
    const ask = () => readFirmware(options);
    // With one wrong digit, functions would be missing, and an upgrade would be recommended.
    const isSerial = device.connectionType === 'UART';
    facts.fwVersion = isSerial ? (await askUntilConfirmed(ask, facts.fwVersion)).values : await ask();
    return facts.fwVersion;
  }

  async function readFirmware(options: CommandOptions): Promise<Partial<FirmwareVersion>> {
    try {
      const reply = await execute(() => protocol.getFirmware(), options);
      return reply === true ? facts.fwVersion : reply;
    } catch {
      return readFirmwareAsText(options);
    }
  }

  /** Logs a failure. Throws if nothing more can be read. */
  async function logFailure(name: string, error: unknown, options: CommandOptions): Promise<void> {
    requireCommandMode();
    await explainAndReport(error, failedCommand(name), { isOnlyLogged: true, options });
  }

  /** Older firmware omits a value, which the reply parser would treat as an error. */
  async function readFirmwareAsText(options: CommandOptions): Promise<FirmwareVersion> {
    try {
      const reply = await device.executeStringCommandWaitAck('GETFW\r\n', options);
      if (!reply.success) throw refusedError('GETFW: ERROR');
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

  /** Reads every settings group that the firmware has. A group that is refused or not answered is left out. */
  async function refreshConfig(options = readOptions): Promise<InstrumentConfig> {
    requireCommandMode();
    facts.configBeingRead = {};
    for (const name of queriesFor(getFirmwareSupport(facts.fwVersion))) {
      const key = configNameFor(name);
      // A dead unit of the instrument holds up the connecting, but not the end of each measurement.
      const wasMissing = facts.settingsReads > 0 && !(key in facts.config);
      const timeout = wasMissing ? PROMPT_ANSWER_MS : options.timeout;
      try {
        const command = protocol[name] as () => InstrumentCommand;
        const reply = await execute(() => withTimeLimit(command(), timeout), {
          ...options,
          timeout,
        });
        if (reply !== true) facts.configBeingRead = { ...facts.configBeingRead, [key]: reply };
      } catch (error) {
        await passOver(name, error, options);
      }
    }
    facts.config = facts.configBeingRead;
    savedSettings.noteRead(facts.config);
    return facts.config;
  }

  /** Returns undefined if the clock is not set, or could not be read. `config` distinguishes these two cases. */
  async function getClock(options = readOptions): Promise<Date | undefined> {
    requireCommandMode();
    try {
      const reply = await execute(() => withTimeLimit(protocol.getClockAsString()), options);
      if (reply === true || !reply.time) return undefined;
      facts.config = { ...facts.config, clockAsString: reply };
      facts.clockTextAt = Date.now();
      facts.clockTextOffset = clockOffset();
      return new Date(`${reply.time.replace(' ', 'T')}Z`);
    } catch (error) {
      requireConnection();
      if (isTimeout(error) && !(await device.isResponding())) throw error;
      if (isRefused(error)) {
        const reason = (await explainFailure(error, options)) ?? '';
        if (reason.toLowerCase().includes('system clock is not set')) {
          facts.config = { ...facts.config, clockAsString: { time: '' } };
          return undefined;
        }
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

  /** Reads everything again after an event that may have changed settings. Reports a failure with the name of the event. */
  async function refreshAfter(event: string): Promise<void> {
    if (await initialize()) return;
    if (isRefused(facts.initializeError)) await device.activity.ask().catch(() => {}); // the instrument may be measuring again
    if (!device.isConnected || device.isStreaming) return;
    facts.isOutdated = true;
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
    refreshAfter,
  };
}
