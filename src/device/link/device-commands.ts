import {
  isCancelled,
  isCriticalSystemError,
  isNotConnected,
  isRefused,
  isTimeout,
  LogMap,
  maskSecrets,
  reportFailure,
  sleep,
} from '../../core';
import { nmeaChecksum, type InstrumentCommand } from '../../protocol';
import { effectOfCommand, parseCommandLine } from '../text/command-effects';
import type {
  AckResult,
  CommandOptions,
  CommandReply,
  Conversation,
  Device,
  DeviceStateRefs,
  TextCommandOptions,
} from '../types';
import { converse, isResponding, shownText } from './conversation';
import { requireInstrumentLink, type CurrentLink, type InstrumentLink } from './device-link';
import { withCommandName, notConnectedError } from '../errors';
import { exchangeCommand, exchangeFile, exchangeText } from './exchange';
import { LATE_ANSWER_MS, SERIAL_REST_MS } from './late-answers';
import { scriptLines } from './script-lines';

const ACK_TIMEOUT_MS = 4000;
/** A file has been received when nothing more has arrived for this time. */
const FILE_END_MS = 5000;
/** No limit here: a large write takes long on a slow line, and the reply parser has its own limit. */
const noLimit = { silenceMs: Infinity, isText: true };

/** Converts to upper case, except for passwords and tags, which are in quotation marks. */
function upperCaseOutsideQuotes(text: string): string {
  return text.replace(/"[^"]*"|[^"]+/g, (part) => (part.startsWith('"') ? part : part.toUpperCase()));
}

/** Removes the quoted reply from an error: after a lost comma, it can contain the password in place of another value. */
function withoutReply(error: unknown): unknown {
  const linkErrors = [isTimeout, isRefused, isNotConnected, isCancelled, isCriticalSystemError];
  if (linkErrors.some((isOfKind) => isOfKind(error))) return error;
  return new Error('The network settings that the instrument sent could not be read');
}

/**
 * Whether the line is sent without asking for ID first. An instrument that answers no question can still be stopped and
 * restarted. In transparent mode, a unit inside the instrument would receive the ID.
 */
function isUrgent(line: string): boolean {
  const effect = effectOfCommand(line);
  return effect === 'stop' || effect === 'restart' || effect === 'leaveTransparentMode';
}

type DeviceCommands = Pick<
  Device,
  | 'executeCommand'
  | 'executeStringCommand'
  | 'executeStringCommandWaitAck'
  | 'runScript'
  | 'converse'
  | 'setSerialNumber'
  | 'isResponding'
  | 'writeBinary'
  | 'formatNMEAString'
>;

export function createDeviceCommands(state: DeviceStateRefs, current: CurrentLink): DeviceCommands {
  async function sendOrReport(
    link: InstrumentLink,
    conversation: Conversation,
    text: string,
    isSecret?: boolean,
  ) {
    try {
      await conversation.send(text, isSecret);
    } catch (error) {
      if (isCancelled(error) || isTimeout(error)) throw error; // the answer decides, and may already have arrived
      // Only the lost connection is reported, not each command that fails because of it.
      if (link !== current.value || isNotConnected(error)) throw notConnectedError();
      const message = `String command ${shownText(text, isSecret)} failed with error ${error}`;
      void reportFailure(error, { code: LogMap.COMMAND_ERROR, message });
      throw error;
    }
  }

  /** A serial line needs a pause between two commands. */
  const restMs = (ms = SERIAL_REST_MS) => (state.connectionType.value === 'UART' ? ms : 0);

  function noteFailure(command: InstrumentCommand, error: unknown): void {
    if (isCriticalSystemError(error)) state.reconnectRequired.value = true;
    const clockIsNotSet = command.commandName === 'GETCLOCKSTR' && isRefused(error);
    if (!clockIsNotSet) console.error(`${command.commandName} failed`, error);
  }

  async function executeCommand<Value, Multiple extends boolean>(
    command: InstrumentCommand<Value, Multiple>,
    { timeout, waitBefore, ...options }: CommandOptions = {},
  ): Promise<CommandReply<Value, Multiple>> {
    const link = requireInstrumentLink(current, 'Not connected to instrument or Hex');
    const exchange = (conversation: Conversation) => exchangeCommand(conversation, command, timeout);
    const { commandString: line, commandName } = command;
    try {
      const values = await converse(link, exchange, {
        ...noLimit,
        // The command itself can take twice as long too: its parser checks the time at intervals of `timeout`.
        lateAnswerMs: Math.min(2 * (timeout ?? Infinity), LATE_ANSWER_MS),
        isUrgent: typeof line === 'string' && isUrgent(line),
        isAnyNumber: commandName === 'ID',
        restMs: restMs(waitBefore),
        ...options,
      });
      if (command.multipleResponse) return values as CommandReply<Value, Multiple>;
      if (values.length > 1) throw new Error('expected none or single return');
      return (values.length === 0 ? true : values[0]) as CommandReply<Value, Multiple>;
    } catch (failure) {
      const error = command.commandName === 'GETETH' ? withoutReply(failure) : failure;
      noteFailure(command, error);
      throw withCommandName(command.commandName, error);
    }
  }

  async function executeStringCommand(text: string, options: TextCommandOptions = {}): Promise<void> {
    const link = requireInstrumentLink(current, 'Not connected to instrument or Hex');
    const { waitBefore, existingLockId, secret } = options;
    const send = (conversation: Conversation) => sendOrReport(link, conversation, text, secret);
    await converse(link, send, { ...noLimit, existingLockId, isUrgent: true, restMs: restMs(waitBefore) });
  }

  async function executeStringCommandWaitAck(
    text: string,
    options: TextCommandOptions = {},
  ): Promise<AckResult> {
    const link = requireInstrumentLink(current, 'Not connected to instrument or Hex');
    const { timeout: silenceMs = ACK_TIMEOUT_MS, waitBefore, secret, wholeReply } = options;
    const common = {
      existingLockId: options.existingLockId,
      signal: options.signal,
      restMs: restMs(waitBefore),
    };
    // While the instrument is measuring, it refuses a download.
    const isDownload = parseCommandLine(text).keyword === 'DOWNLOAD' && !state.isStreaming.value;
    const exchange = (conversation: Conversation) => {
      const send = () => {
        options.onSend?.();
        return sendOrReport(link, conversation, text, secret);
      };
      return isDownload
        ? exchangeFile(conversation, send)
        : exchangeText(conversation, { silenceMs, wholeReply }, send);
    };
    return isDownload
      ? converse(link, exchange, { ...common, silenceMs: FILE_END_MS })
      : converse(link, exchange, { ...common, silenceMs, isText: true, isUrgent: isUrgent(text) });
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
          if (!success) throw new Error(`Command failed: ${maskSecrets(line)}`);
        }
      }
    },

    // `async`, so that errors become rejections instead of exceptions at the call.
    converse: async (talk, options) =>
      converse(requireInstrumentLink(current, 'Not connected to instrument'), talk, options),

    setSerialNumber(serialNumber, isOutOfStep) {
      const { lateAnswers } = requireInstrumentLink(current, 'Not connected to instrument');
      lateAnswers.setSerialNumber(serialNumber);
      if (isOutOfStep) lateAnswers.expect('ID');
    },

    isResponding: async (existingLockId) =>
      isResponding(requireInstrumentLink(current, 'Not connected to instrument'), existingLockId),

    async writeBinary(bytes, existingLockId) {
      const link = requireInstrumentLink(current, 'Not connected to device');
      await converse(link, (conversation) => conversation.send(bytes), {
        ...noLimit,
        existingLockId,
        isUrgent: true,
      });
      return true;
    },

    formatNMEAString(command) {
      const content = `PKRV,${upperCaseOutsideQuotes(command)}`;
      return `$${content}*${nmeaChecksum(content)}`;
    },
  };
}
