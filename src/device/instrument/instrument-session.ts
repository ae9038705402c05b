import {
  errorText,
  genericError,
  isCriticalSystemError,
  isRefused,
  isTimeout,
  LogMap,
  reportFailure,
} from '../../core';
import { createProtocol, type InstrumentCommand } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import { notConnected } from '../link/errors';
import type { CommandOptions, CommandReply, Device } from '../types';

/** Who waits longer for an answer waits for nothing: a pulled cable is not told by itself. */
const ANSWER_TIMEOUT_MS = 10_000;

/** The one record of a reply, which may come as a list. */
export function firstOf<Value>(reply: Value | Value[]): Value | undefined {
  return Array.isArray(reply) ? reply[0] : reply;
}

/** Runs the commands of an instrument's protocol, and explains those that fail. */
export function createInstrumentSession(device: Device) {
  const protocol = createProtocol(talvaneInstrumentDescriptor);
  /** The instrument knows the reason of its last refusal only, so each is asked for once. */
  const reasons = new WeakMap<Error, Promise<string | undefined>>();

  function requireConnection(): void {
    if (!device.isConnected) throw notConnected();
  }

  function requireCommandMode(): void {
    requireConnection();
    if (device.isStreaming) throw new Error('Instrument not in command mode');
  }

  /** Runs a command that the instrument takes only while it does not measure. */
  async function execute<Value, Multiple extends boolean>(
    makeCommand: () => InstrumentCommand<Value, Multiple>,
    options?: CommandOptions,
  ): Promise<CommandReply<Value, Multiple>> {
    requireCommandMode();
    return device.executeCommand(makeCommand(), { timeout: ANSWER_TIMEOUT_MS, ...options });
  }

  /** The instrument's own words on the last command that it refused. */
  async function getError(options?: CommandOptions): Promise<string> {
    const reply = firstOf(await execute(() => protocol.getError(), options));
    const { asString, asNumber = -1 } = typeof reply === 'object' ? reply : {};
    return asString ?? `Unknown error code: ${asNumber}`;
  }

  /** Why a command failed, in the instrument's own words where it answered ERROR; nothing if it has none. */
  async function explainFailure(error: unknown, options?: CommandOptions): Promise<string | undefined> {
    const reason = await reasonFor(error, options);
    // It refuses most while it measures, and somebody else may have started it.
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
    if (isTimeout(error)) return 'The instrument does not answer';
    if (isCriticalSystemError(error)) return 'CRITICAL SYSTEM ERROR';
    if (!isRefused(error)) return errorText(error);
    const reason = await getError(options).catch(() => undefined);
    // It was asked for that meanwhile, and tells why it has refused the question.
    return device.isStreaming ? 'The instrument measures' : reason;
  }

  async function describeFailure(
    commandName: string,
    error: unknown,
    options?: CommandOptions,
  ): Promise<string> {
    const reason = (await reasonFor(error, options)) ?? errorText(error);
    return `Command ${commandName} failed with '${reason}'`;
  }

  /** Writes a failed command to the log, and tells the user if asked to. */
  async function logCommandError(
    commandName: string,
    error: unknown,
    notifyUser = false,
    options?: CommandOptions,
  ): Promise<void> {
    requireCommandMode();
    if (isCriticalSystemError(error)) device.state.reconnectRequired.value = true;
    const message = await describeFailure(commandName, error, options);
    if (notifyUser) await reportFailure(error, { code: LogMap.COMMAND_ERROR, message });
    else await genericError(error, { code: LogMap.COMMAND_ERROR, notifyOptions: { message } });
  }

  return {
    device,
    protocol,
    requireConnection,
    requireCommandMode,
    execute,
    getError,
    explainFailure,
    describeFailure,
    logCommandError,
  };
}

export type InstrumentSession = ReturnType<typeof createInstrumentSession>;
