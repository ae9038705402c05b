import {
  errorText,
  genericError,
  isCriticalSystemError,
  isRefused,
  isTimeout,
  LogMap,
  reportFailure,
  type Failure,
  type LogCode,
} from '../../core';
import { createProtocol, type InstrumentCommand } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import { notConnectedError } from '../errors';
import type { CommandOptions, CommandReply, Device } from '../types';

/** Upper limit for a reply. An unplugged cable raises no event, so without a limit a command would wait forever. */
const ANSWER_TIMEOUT_MS = 10_000;

/** Returns the only value of a reply, which can be a list. */
export function firstOf<Value>(reply: Value | Value[]): Value | undefined {
  return Array.isArray(reply) ? reply[0] : reply;
}

interface ReportOptions {
  code?: LogCode;
  /** Log the failure without notifying the user. */
  isOnlyLogged?: boolean;
  /** Options for the command that asks for the reason. */
  options?: CommandOptions;
}

/** The text for a failed command. If the instrument gives no reason for a refusal, its answer is used instead. */
export const failedCommand =
  (name: string, answer = 'ERROR') =>
  (reason = answer) => ({ message: `Command ${name} failed with '${reason.replace(`${name}: `, '')}'` });

/** Runs the commands of an instrument's protocol, and finds the reasons of failures. */
export function createInstrumentSession(device: Device) {
  const protocol = createProtocol(talvaneInstrumentDescriptor);
  /** The reasons of refusals. Each is requested only once, since the instrument only remembers its last error. */
  const reasons = new WeakMap<Error, Promise<string | undefined>>();

  function requireConnection(): void {
    if (!device.isConnected) throw notConnectedError();
  }

  function requireCommandMode(): void {
    requireConnection();
    if (device.isStreaming) throw new Error('Instrument not in command mode');
  }

  /** Runs a command that a measuring instrument would refuse. */
  async function execute<Value, Multiple extends boolean>(
    makeCommand: () => InstrumentCommand<Value, Multiple>,
    options?: CommandOptions,
  ): Promise<CommandReply<Value, Multiple>> {
    requireCommandMode();
    return device.executeCommand(makeCommand(), { timeout: ANSWER_TIMEOUT_MS, ...options });
  }

  /** Returns the instrument's error text for the last refused command. */
  async function getError(options?: CommandOptions): Promise<string> {
    const reply = firstOf(await execute(() => protocol.getError(), options));
    const { asString, asNumber = -1 } = typeof reply === 'object' ? reply : {};
    return asString ?? `Unknown error code: ${asNumber}`;
  }

  /** Returns why a command failed. After ERROR, this is the instrument's error text, or undefined if it has none. */
  async function explainFailure(error: unknown, options?: CommandOptions): Promise<string | undefined> {
    const reason = await reasonFor(error, options);
    // A measuring instrument refuses most commands, and another program may have started it.
    if (isRefused(error)) void device.activity.ask().catch(() => {});
    return reason;
  }

  function reasonFor(error: unknown, options?: CommandOptions): Promise<string | undefined> {
    if (!(error instanceof Error)) return explain(error, options);
    const reason = reasons.get(error) ?? explain(error, options);
    reasons.set(error, reason);
    return reason;
  }

  async function explain(error: unknown, options?: CommandOptions): Promise<string | undefined> {
    if (isTimeout(error)) return 'The instrument does not respond';
    if (isCriticalSystemError(error)) return 'CRITICAL SYSTEM ERROR';
    if (!isRefused(error)) return errorText(error);
    if (device.state.isTransparent.value) return undefined; // the unit inside has refused it
    const reason = await getError(options).catch(() => undefined);
    // The instrument has started measuring: its last error is that of the refused GETERROR.
    return device.isStreaming ? 'The instrument is measuring' : reason;
  }

  /**
   * Reports a failed command.
   * @param words returns the texts for the reason, which is the instrument's own text if it refused the command
   */
  async function explainAndReport(
    error: unknown,
    words: (reason: string | undefined) => Pick<Failure, 'message' | 'advice'>,
    { code = LogMap.COMMAND_ERROR, isOnlyLogged = false, options }: ReportOptions = {},
  ): Promise<void> {
    if (isOnlyLogged) {
      const notifyOptions = words(await reasonFor(error, options));
      await genericError(error, { code, notifyOptions });
      return;
    }
    const { message, advice } = words(await explainFailure(error, options));
    // Some routers forget an idle connection without closing it. Only a new connection helps then, but it ends a recording.
    const canBeForgotten = device.connectionType === 'NETWORK' && !device.activity.isDataArriving;
    const needsNewLink = isTimeout(error) && canBeForgotten;
    const sentences = [advice, needsNewLink && 'Disconnect and connect again.'].filter(Boolean);
    await reportFailure(error, { code, message, advice: sentences.join('. ') });
  }

  return {
    device,
    protocol,
    requireConnection,
    requireCommandMode,
    execute,
    getError,
    explainFailure,
    explainAndReport,
  };
}

export type InstrumentSession = ReturnType<typeof createInstrumentSession>;
