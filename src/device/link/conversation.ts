import { answerEndPattern, answerEndWords, programmingFailure } from '../../basics';
import {
  concatByteList,
  errorOfKind,
  isCriticalSystemError,
  isRefused,
  isTimeout,
  maskSecrets,
  SECRET_MASK,
  sleep,
} from '../../core';
import { parseCommandLine } from '../text/command-effects';
import { RefusalWatch } from '../text/refusal-watch';
import { TextBetweenRecords } from '../text/text-between-records';
import type { Bytes, Conversation, ConversationOptions } from '../types';
import { ByteReader } from './byte-reader';
import type { InstrumentLink } from './device-link';
import { withCommandName, notConnectedError } from '../errors';
import { LATE_ANSWER_MS, MS_PER_DATA_BYTE } from './late-answers';
import type { LockedWriter } from './locked-writer';
import { TimeoutScope } from './timeout-scope';

const SILENCE_MS = 4000;
/** Maximum pause within a record. */
const RECORD_REST_MS = 500;
const endWords = [...answerEndWords, programmingFailure];
const textEnd = answerEndPattern('anywhere', endWords);
const dataEnd = answerEndPattern('endOfText', endWords);
/** Maximum length of the end of an answer. */
const END_LENGTH = 64;
/** After these commands, the instrument can be waiting for data, writing its firmware or restarting. */
const blockingCommands = ['UPLOAD', 'FWUPDATE', 'FWCONFIRM', 'DVLUPDATE', 'REBOOT', 'RESET'];

const HIDDEN_LINE = `${SECRET_MASK}\r\n`;
const encoder = new TextEncoder();
const decoder = new TextDecoder('latin1'); // one character for each byte

const NOTHING = new Uint8Array();

/** Returns the text for logs, without secrets. */
export function shownText(text: string, isSecret = false): string {
  return isSecret ? HIDDEN_LINE : maskSecrets(text);
}

const cancelled = (signal: AbortSignal) => errorOfKind('AbortError', 'Cancelled', signal.reason);

/** Waits for the lock, or for the signal. A lock that is acquired after the signal is released again. */
function acquireLock(writer: LockedWriter, signal?: AbortSignal): Promise<number> {
  if (!signal) return writer.acquireLock();
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(cancelled(signal));
    if (signal.aborted) return giveUp();
    signal.addEventListener('abort', giveUp, { once: true });
    writer.acquireLock().then((lockId) => {
      signal.removeEventListener('abort', giveUp);
      if (signal.aborted) writer.releaseLock(lockId);
      else resolve(lockId);
    }, reject);
  });
}

class OpenConversation implements Conversation {
  readonly #link: InstrumentLink;
  readonly lockId: number;
  readonly #options: ConversationOptions;
  readonly #silenceMs: number;
  /** How much longer the answer has taken than data over the slowest line. */
  #delayMs = 0;
  readonly #isData: boolean;
  readonly #releaseLog: ReturnType<InstrumentLink['mainReader']['holdLog']> | undefined;
  readonly #chunks: ReadableStreamDefaultReader<Bytes>;
  readonly #timeouts = new TimeoutScope();
  readonly #reader = new ByteReader(() => this.#readChunk());
  /** The pending read. It is kept after a timeout, so that its chunk is not lost. */
  #arriving: Promise<ReadableStreamReadResult<Bytes>> | undefined;
  /** The last received bytes since the last send. */
  #lastBytes: Bytes = new Uint8Array();
  #hasSent = false;
  /** The keyword of the last sent line. */
  command = '';
  #isCutShort = false;
  /** Removes the records of a running measurement from the answer. */
  readonly #text: TextBetweenRecords | undefined;
  #recordsBefore = 0;
  #refusal: RefusalWatch | undefined;

  /** @param isData the answer may contain records that belong to no measurement */
  constructor(link: InstrumentLink, lockId: number, options: ConversationOptions, isData = !options.isText) {
    this.#link = link;
    this.lockId = lockId;
    this.#options = options;
    this.#silenceMs = options.silenceMs ?? SILENCE_MS;
    if (options.isText) this.#text = new TextBetweenRecords();
    this.#isData = isData;
    if (isData) link.dataExchanges++;
    if (options.isUnlogged) this.#releaseLog = link.mainReader.holdLog();
    this.#chunks = link.mainReader.getLosslessReader().readStream.getReader();
    options.signal?.addEventListener('abort', this.#abort);
    if (options.signal?.aborted) this.#abort();
  }

  send = (data: string | Uint8Array, isSecret?: boolean): Promise<void> =>
    this.#timeouts.wait(() => {
      this.#hasSent = true;
      this.#delayMs = 0;
      this.#recordsBefore = this.#text?.recordCount ?? 0;
      this.#lastBytes = new Uint8Array();
      if (typeof data === 'string' && !isSecret) this.command = parseCommandLine(data).keyword;
      const { isUnlogged } = this.#options;
      if (typeof data !== 'string')
        return this.#link.mainWriter.write(data, this.lockId, isUnlogged ? NOTHING : undefined);
      if (!this.#text) this.#refusal = new RefusalWatch();
      const shown = isUnlogged ? NOTHING : encoder.encode(shownText(data, isSecret));
      return this.#link.mainWriter.write(encoder.encode(data), this.lockId, shown);
    }, this.#silenceMs);

  readLine = () => {
    this.#delayMs = 0; // lines can be far apart, such as those with the progress of an upgrade
    return this.#reader.readLine();
  };
  readBytes = (count: number) => this.#reader.readBytes(count);
  readSome = (most?: number) => this.#reader.readSome(most);

  async #readChunk(): Promise<Bytes> {
    const startedAt = performance.now();
    try {
      if (this.#delayMs > this.#silenceMs) throw errorOfKind('TimeoutError', 'Hardly any data arrives');
      const chunk = await this.#nextChunk(this.#timeouts, this.#silenceMs);
      this.#isCutShort = false;
      const delayMs = performance.now() - startedAt - chunk.length * MS_PER_DATA_BYTE;
      if (!this.#text) this.#delayMs = Math.max(0, this.#delayMs + delayMs);
      return chunk;
    } catch (error) {
      this.#isCutShort = !isRefused(error);
      throw error;
    }
  }

  async #nextChunk(timeouts: TimeoutScope, limitMs: number): Promise<Bytes> {
    const giveUpAt = performance.now() + limitMs;
    let value: Bytes;
    do {
      value = await this.#nextPiece(timeouts, giveUpAt - performance.now());
    } while (value.length === 0);
    this.#lastBytes =
      value.length < END_LENGTH
        ? concatByteList([this.#lastBytes, value]).slice(-END_LENGTH)
        : value.slice(-END_LENGTH);
    return value;
  }

  readonly #abort = () => this.#timeouts.cancel(cancelled(this.#options.signal!));

  /** Ends the conversation. Returns whether a part of the answer can still arrive. */
  end(wasGivenUp: boolean): boolean {
    const isGivenUp = wasGivenUp || this.#isCutShort;
    const isAnswerDue = this.#hasSent && isGivenUp && !this.#hasAnswerEnded();
    this.#options.signal?.removeEventListener('abort', this.#abort);
    this.#timeouts.cancel(errorOfKind('AbortError', 'The conversation is over'));
    return isAnswerDue;
  }

  /** Returns the next bytes of the answer; empty if only records have arrived. */
  async #nextPiece(timeouts: TimeoutScope, limitMs: number): Promise<Bytes> {
    const next = () => (this.#arriving ??= this.#chunks.read());
    const isCut = this.#text?.isRecordUnfinished === true && limitMs > RECORD_REST_MS;
    const result = await timeouts.wait(next, isCut ? RECORD_REST_MS : limitMs).catch((error: unknown) => {
      if (isCut && isTimeout(error)) return undefined;
      throw error;
    });
    if (!result) return this.#text!.giveUpRecord();
    if (result.done) throw notConnectedError();
    this.#arriving = undefined;
    if (this.#text) return this.#text.read(result.value);
    this.#refusal?.read(result.value);
    return result.value;
  }

  /** Since the question was sent, the instrument has only sent records. It will not answer any more. */
  get isIgnored(): boolean {
    return this.#lastBytes.length === 0 && (this.#text?.recordCount ?? 0) > this.#recordsBefore;
  }

  #hasAnswerEnded(bytes = this.#lastBytes): boolean {
    return (this.#text ? textEnd : dataEnd).test(decoder.decode(bytes));
  }

  /** Discards the rest of an abandoned answer. Returns whether it has ended within 5 s. */
  async readOff(): Promise<boolean> {
    const giveUpAt = performance.now() + LATE_ANSWER_MS;
    const timeouts = new TimeoutScope();
    try {
      for (;;) {
        const before = this.#lastBytes;
        const chunk = await this.#nextChunk(timeouts, giveUpAt - performance.now());
        if (this.#hasAnswerEnded(concatByteList([before, chunk]))) return true;
      }
    } catch {
      return false; // a timeout, or the end of the link
    }
  }

  /**
   * Releases everything that the conversation uses, except for the lock.
   * @param selectForLog returns the part of an unlogged answer that the command log shows anyway
   */
  letGo(selectForLog: (received: Bytes) => Bytes): void {
    this.#chunks.cancel().catch(() => {});
    if (this.#isData) this.#link.dataExchanges--;
    this.#releaseLog?.(selectForLog);
  }
}

/** Makes sure that no answer to an earlier question can follow. */
async function catchUp(link: InstrumentLink, lockId: number, options: ConversationOptions): Promise<void> {
  const { lateAnswers } = link;
  if (!lateAnswers.canArrive) return;
  const { signal, isAnyNumber = false, silenceMs = SILENCE_MS } = options;
  const limitMs = options.lateAnswerMs ?? Math.min(silenceMs, LATE_ANSWER_MS);
  const ownOptions = { silenceMs: Infinity, signal, isUnlogged: true };
  const conversation = new OpenConversation(link, lockId, ownOptions, lateAnswers.canBeData);
  try {
    await lateAnswers.skip(conversation, limitMs, isAnyNumber);
  } finally {
    conversation.end(false);
    conversation.letGo((received) => lateAnswers.selectForLog(received));
  }
}

/**
 * Finds out whether the known instrument still answers. Afterwards, no answer to an earlier question can follow.
 */
export async function isResponding(link: InstrumentLink, existingLockId?: number): Promise<boolean> {
  if (!link.lateAnswers.isInstrumentKnown) return false;
  const lockId = existingLockId ?? (await acquireLock(link.mainWriter));
  link.lateAnswers.expect('');
  try {
    await catchUp(link, lockId, { silenceMs: LATE_ANSWER_MS });
    return true;
  } catch {
    return false;
  } finally {
    if (existingLockId === undefined) link.mainWriter.releaseLock(lockId);
  }
}

/**
 * Runs a conversation with the link's write lock, or with a lock that the caller already holds. In any case, the lock and the
 * copy are released at the end. If the answer can still arrive, the next conversation skips it.
 */
export async function converse<T>(
  link: InstrumentLink,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions = {},
): Promise<T> {
  const { existingLockId, signal, isUrgent } = options;
  if (existingLockId !== undefined) return converseLocked(link, existingLockId, talk, options);
  const lockId = await acquireLock(link.mainWriter, signal);
  const release = () => void link.mainWriter.releaseLock(lockId);
  try {
    if (!isUrgent && link.lateAnswers.canAskIdentity) await catchUp(link, lockId, options);
  } catch (error) {
    release();
    throw error;
  }
  return converseLocked(link, lockId, talk, options, release);
}

/** @param release releases the lock. Without it, the caller keeps the lock, and continues with a clean link. */
async function converseLocked<T>(
  link: InstrumentLink,
  lockId: number,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions,
  release?: () => void,
): Promise<T> {
  const { lateAnswers } = link;
  const { isText, isUnlogged, restMs } = options;
  if (restMs) await sleep(restMs);
  const conversation = new OpenConversation(link, lockId, options); // before the first write, so that no answer is missed
  let wasGivenUp = false;
  try {
    return await talk(conversation);
  } catch (error) {
    const isAnswer = isRefused(error) || isCriticalSystemError(error);
    wasGivenUp = !isAnswer || conversation.command === 'GETERROR'; // its refusal is the late answer to another command
    throw isTimeout(error) ? withCommandName(conversation.command, error) : error;
  } finally {
    const { command, isIgnored } = conversation;
    const letGo = (canFollow: boolean) => {
      if (canFollow) lateAnswers.expect(command, { isData: !isText, isUnlogged });
      conversation.letGo((received) => (wasGivenUp ? received : NOTHING));
      release?.();
    };
    const isAnswerDue = conversation.end(wasGivenUp);
    const canAskNext = release && lateAnswers.canAskIdentity && !blockingCommands.includes(command);
    // A damaged command can arrive as two lines, which get two answers. Each later answer then belongs to the question before
    // it. The first one that can't be read reveals this.
    const isOutOfStep = wasGivenUp && link.type === 'UART';
    if (canAskNext) letGo(isAnswerDue || isOutOfStep);
    else if (!isAnswerDue || isIgnored) letGo(isAnswerDue);
    else {
      const readOff = conversation.readOff().then((hasEnded) => letGo(!hasEnded));
      if (!release) await readOff;
    }
  }
}
