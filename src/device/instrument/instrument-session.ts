import { markRaw, shallowReactive } from 'vue';
import {
  errorText,
  genericError,
  isCriticalSystemError,
  isRefused,
  isTimeout,
  LogMap,
  reportFailure,
  SECRET_MASK,
} from '../../core';
import { createProtocol, type InstrumentCommand } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import { notConnected } from '../link/errors';
import type {
  CommandOptions,
  CommandReply,
  Device,
  FirmwareVersion,
  HardwareVersion,
  InstrumentConfig,
} from '../types';
import type { ReplyOf } from './settings-types';

/** Who waits longer for an answer waits for nothing: a pulled cable is not told by itself. */
const ANSWER_TIMEOUT_MS = 10_000;

/** The one record of a reply, which may come as a list. */
export function firstOf<Value>(reply: Value | Value[]): Value | undefined {
  return Array.isArray(reply) ? reply[0] : reply;
}

/** What has been read of an instrument. */
interface InstrumentFacts {
  id: ReplyOf<'getId'>;
  ip: ReplyOf<'readIp'>;
  fwVersion: Partial<FirmwareVersion>;
  hwVersion: Partial<HardwareVersion>;
  config: InstrumentConfig;
  settingsReads: number;
  hasUnreadChanges: boolean;
  isErasing: boolean;
  erasures: number;
}

/** One instrument behind a link: its protocol, what is known of it, and how its commands are run. */
export class InstrumentSession {
  readonly type = 'talvane';
  readonly device: Device;
  readonly protocol = createProtocol(talvaneInstrumentDescriptor);
  /** For operations that are called without options. A serial line needs a rest between two commands. */
  readonly defaultOptions: CommandOptions;

  /** Each is empty until it has been read. Observable: whoever looks at one follows it. */
  protected readonly facts = shallowReactive<InstrumentFacts>({
    id: {},
    ip: {},
    fwVersion: {},
    hwVersion: {},
    config: {},
    settingsReads: 0,
    hasUnreadChanges: false,
    isErasing: false,
    erasures: 0,
  });
  readonly #link: number;
  /** When `config.clockAsString` was read or set, in ms since 1970. */
  clockTextAt = NaN;
  /** The instrument knows the reason of its last refusal only, so each is asked for once. */
  readonly #reasons = new WeakMap<Error, Promise<string | undefined>>();

  constructor(device: Device) {
    markRaw(this); // a view may keep it in observable state
    this.device = device;
    this.#link = device.linkCount;
    this.defaultOptions = this.onNetwork ? {} : { waitBefore: 20 };
  }

  get id() {
    return this.facts.id;
  }

  get ip() {
    return this.facts.ip;
  }

  get fwVersion() {
    return this.facts.fwVersion;
  }

  get hwVersion() {
    return this.facts.hwVersion;
  }

  get config() {
    return this.facts.config;
  }

  /** How often all settings have been read: whoever keeps a copy of them follows it. */
  get settingsReads() {
    return this.facts.settingsReads;
  }

  /** A line that somebody has written may have changed settings, and they have not been read since. */
  get hasUnreadChanges() {
    return this.facts.hasUnreadChanges;
  }

  /** Its recorder is being erased, whoever wants it. */
  get isErasing() {
    return this.facts.isErasing;
  }

  /** How often that was done: whoever lists the recordings follows it. */
  get erasures() {
    return this.facts.erasures;
  }

  /** The settings for showing and exporting. */
  get maskedConfig(): InstrumentConfig {
    const { ethernet } = this.config;
    if (!ethernet?.password) return this.config;
    return { ...this.config, ethernet: { ...ethernet, password: SECRET_MASK } };
  }

  get isConnected(): boolean {
    return this.device.isConnected;
  }

  /** False for good once its own link has gone: another instrument may be at the end of the next one. */
  get hasLink(): boolean {
    return this.isConnected && this.device.linkCount === this.#link;
  }

  get isStreaming(): boolean {
    return this.device.isStreaming;
  }

  get onNetwork(): boolean {
    return this.device.connectionType === 'NETWORK';
  }

  protected requireConnection(): void {
    if (!this.isConnected) throw notConnected();
  }

  protected requireCommandMode(): void {
    this.requireConnection();
    if (this.isStreaming) throw new Error('Instrument not in command mode');
  }

  /** Runs a command that the instrument takes only while it does not measure. */
  protected async execute<Value, Multiple extends boolean>(
    makeCommand: () => InstrumentCommand<Value, Multiple>,
    options?: CommandOptions,
  ): Promise<CommandReply<Value, Multiple>> {
    this.requireCommandMode();
    return this.device.executeCommand(makeCommand(), { timeout: ANSWER_TIMEOUT_MS, ...options });
  }

  /** The instrument's own words on the last command that it refused. */
  async getError(options = this.defaultOptions): Promise<string> {
    const reply = firstOf(await this.execute(() => this.protocol.getError(), options));
    const { asString, asNumber = -1 } = typeof reply === 'object' ? reply : {};
    return asString ?? `Unknown error code: ${asNumber}`;
  }

  /** Why a command failed, in the instrument's own words where it answered ERROR; nothing if it has none. */
  async explainFailure(error: unknown, options = this.defaultOptions): Promise<string | undefined> {
    const reason = await this.#reasonFor(error, options);
    // It refuses most while it measures, and somebody else may have started it.
    if (isRefused(error)) void this.device.activity.ask().catch(() => {});
    return reason;
  }

  #reasonFor(error: unknown, options: CommandOptions): Promise<string | undefined> {
    if (!(error instanceof Error)) return this.#explain(error, options);
    const reason = this.#reasons.get(error) ?? this.#explain(error, options);
    this.#reasons.set(error, reason);
    return reason;
  }

  async #explain(error: unknown, options: CommandOptions): Promise<string | undefined> {
    if (isTimeout(error)) return 'The instrument does not answer';
    if (isCriticalSystemError(error)) return 'CRITICAL SYSTEM ERROR';
    if (!isRefused(error)) return errorText(error);
    const reason = await this.getError(options).catch(() => undefined);
    // It was asked for that meanwhile, and tells why it has refused the question.
    return this.isStreaming ? 'The instrument measures' : reason;
  }

  protected async describeFailure(
    commandName: string,
    error: unknown,
    options = this.defaultOptions,
  ): Promise<string> {
    const reason = (await this.#reasonFor(error, options)) ?? errorText(error);
    return `Command ${commandName} failed with '${reason}'`;
  }

  /** Writes a failed command to the log, and tells the user if asked to. */
  async logCommandError(
    commandName: string,
    error: unknown,
    notifyUser = false,
    options = this.defaultOptions,
  ): Promise<void> {
    this.requireCommandMode();
    if (isCriticalSystemError(error)) this.device.state.reconnectRequired.value = true;
    const message = await this.describeFailure(commandName, error, options);
    if (notifyUser) await reportFailure(error, { code: LogMap.COMMAND_ERROR, message });
    else await genericError(error, { code: LogMap.COMMAND_ERROR, notifyOptions: { message } });
  }
}
