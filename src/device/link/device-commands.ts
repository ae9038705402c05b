import { genericError, LogMap, maskSecrets, sleep } from '../../core';
import { nmeaChecksum, type InstrumentCommand } from '../../protocol';
import type {
  AckResult,
  CommandOptions,
  CommandReply,
  Device,
  DeviceStateRefs,
  TextCommandOptions,
} from '../types';
import { requireInstrument, type CurrentLink, type InstrumentLink } from './device-link';
import { errorText, notConnected } from './errors';
import { exchangeCommand, exchangeText, withLock } from './exchange';
import { scriptLines } from './script-lines';

const hiddenLine = '********\r\n';
const encoder = new TextEncoder();

/** Nobody who reads along sees a secret. */
function shownText(text: string, isSecret = false): string {
  return isSecret ? hiddenLine : maskSecrets(text);
}

function writeText(link: InstrumentLink, text: string, lockId: number, isSecret?: boolean): Promise<void> {
  return link.mainWriter.write(encoder.encode(text), lockId, encoder.encode(shownText(text, isSecret)));
}

/** Passwords and tags stand in quotes and keep their case. */
function upperCaseOutsideQuotes(text: string): string {
  return text.replace(/"[^"]*"|[^"]+/g, (part) => (part.startsWith('"') ? part : part.toUpperCase()));
}

type DeviceCommands = Pick<
  Device,
  | 'executeCommand'
  | 'executeStringCommand'
  | 'executeStringCommandWaitAck'
  | 'runScript'
  | 'writeBinary'
  | 'formatNMEAString'
>;

export function createDeviceCommands(state: DeviceStateRefs, current: CurrentLink): DeviceCommands {
  async function writeOrReport(link: InstrumentLink, text: string, lockId: number, isSecret?: boolean) {
    try {
      await writeText(link, text, lockId, isSecret);
    } catch (error) {
      if (link !== current.value) throw notConnected(); // the lost link is reported, not each of its victims
      const message = `String command ${shownText(text, isSecret)} failed with error ${error}`;
      void genericError(error, { code: LogMap.COMMAND_ERROR, notifyUser: true, notifyOptions: { message } });
      throw error;
    }
  }

  function noteFailure(command: InstrumentCommand, error: unknown): void {
    const text = errorText(error);
    if (text.includes('CRITICAL SYSTEM ERROR')) state.reconnectRequired.value = true;
    const clockIsNotSet = command.commandName === 'GETCLOCKSTR' && text === 'ERROR';
    if (!clockIsNotSet) console.error(`${command.commandName} failed`, error);
  }

  async function executeCommand<Value, Multiple extends boolean>(
    command: InstrumentCommand<Value, Multiple>,
    { timeout, waitBefore, existingLockId }: CommandOptions = {},
  ): Promise<CommandReply<Value, Multiple>> {
    const link = requireInstrument(current, 'Not connected to instrument or Hex');
    if (waitBefore) await sleep(waitBefore);
    const { commandString: line } = command;
    try {
      const values = await withLock(link, existingLockId, (lockId) =>
        exchangeCommand(link, command, timeout, () =>
          typeof line === 'string'
            ? writeText(link, `${line}\r\n`, lockId)
            : link.mainWriter.write(line, lockId),
        ),
      );
      if (command.multipleResponse) return values as CommandReply<Value, Multiple>;
      if (values.length > 1) throw new Error('expected none or single return');
      return (values.length === 0 ? true : values[0]) as CommandReply<Value, Multiple>;
    } catch (error) {
      noteFailure(command, error);
      throw error;
    }
  }

  async function executeStringCommand(text: string, options: TextCommandOptions = {}): Promise<void> {
    const link = requireInstrument(current, 'Not connected to instrument or Hex');
    if (options.waitBefore) await sleep(options.waitBefore);
    await withLock(link, options.existingLockId, (lockId) =>
      writeOrReport(link, text, lockId, options.secret),
    );
  }

  async function executeStringCommandWaitAck(
    text: string,
    options: TextCommandOptions = {},
  ): Promise<AckResult> {
    const link = requireInstrument(current, 'Not connected to instrument or Hex');
    if (options.waitBefore) await sleep(options.waitBefore);
    return withLock(link, options.existingLockId, (lockId) =>
      exchangeText(link, options, () => writeOrReport(link, text, lockId, options.secret)),
    );
  }

  return {
    executeCommand,
    executeStringCommand,
    executeStringCommandWaitAck,

    async runScript(script, { waitFor, waitPeriod = 1000 } = {}) {
      for (const line of scriptLines(script)) {
        if (waitFor === 'time') {
          await executeStringCommand(`${line}\r\n`);
          await sleep(waitPeriod);
        } else {
          const { success } = await executeStringCommandWaitAck(`${line}\r\n`);
          if (!success) throw new Error('Command failed');
        }
      }
    },

    async writeBinary(bytes, existingLockId) {
      const link = requireInstrument(current, 'Not connected to device');
      await withLock(link, existingLockId, (lockId) => link.mainWriter.write(bytes, lockId));
      return true;
    },

    formatNMEAString(command) {
      const content = `PKRV,${upperCaseOutsideQuotes(command)}`;
      return `$${content}*${nmeaChecksum(content)}`;
    },
  };
}
