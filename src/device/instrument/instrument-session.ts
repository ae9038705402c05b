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
import { notConnectedError } from '../link/errors';
import type { CommandOptions, CommandReply, Device } from '../types';

/** Who waits longer for an answer waits for nothing: a pulled cable is not told by itself. */
const ANSWER_TIMEOUT_MS = 10_000;

/** The one record of a reply, which may come as a list. */
export function firstOf<Value>(reply: Value | Value[]): Value | undefined {
  return Array.isArray(reply) ? reply[0] : reply;
}

interface Telling {
  code?: LogCode;
  /** The user isn't told. */
  isOnlyLogged?: boolean;
  /** For the question why. */
  options?: CommandOptions;
}

/** Where the instrument has no words for its refusal, its answer stands in their place. */
export const failedCommand =
  (name: string, answer = 'ERROR') =>
  (reason = answer) => ({ message: `Command ${name} failed with '${reason.replace(`${name}: `, '')}'` });

/** Runs the commands of an instrument's protocol, and explains those that fail. */
export function createInstrumentSession(device: Device) {
  const protocol = createProtocol(talvaneInstrumentDescriptor);
  /** The instrument knows the reason of its last refusal only, so each is asked for once. */
  const reasons = new WeakMap<Error, Promise<string | undefined>>();

  function requireConnection(): void {
    if (!device.isConnected) throw notConnectedError();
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
    if (isTimeout(error)) return 'The instrument does not respond';
    if (isCriticalSystemError(error)) return 'CRITICAL SYSTEM ERROR';
    if (!isRefused(error)) return errorText(error);
    if (device.state.isTransparent.value) return undefined; // the unit inside has refused it
    const reason = await getError(options).catch(() => undefined);
    // It was asked for that meanwhile, and tells why it has refused the question.
    return device.isStreaming ? 'The instrument is measuring' : reason;
  }

  /**
   * Tells of a command that has failed.
   * @param words are given the reason, in the instrument's own words where it refused the command
   */
  async function tellFailure(
    error: unknown,
    words: (reason: string | undefined) => Pick<Failure, 'message' | 'advice'>,
    { code = LogMap.COMMAND_ERROR, isOnlyLogged = false, options }: Telling = {},
  ): Promise<void> {
    if (isOnlyLogged) {
      const notifyOptions = words(await reasonFor(error, options));
      await genericError(error, { code, notifyOptions });
    } else await reportFailure(error, { code, ...words(await explainFailure(error, options)) });
  }

  return {
    device,
    protocol,
    requireConnection,
    requireCommandMode,
    execute,
    getError,
    explainFailure,
    tellFailure,
  };
}

export type InstrumentSession = ReturnType<typeof createInstrumentSession>;
