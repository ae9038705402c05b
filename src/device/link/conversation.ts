import { answerEndPattern, answerEndWords, programmingFailure } from '../../basics';
import {
  concatByteList,
  errorOfKind,
  isCriticalSystemError,
  isRefused,
  isTimeout,
  maskSecrets,
  SECRET_MASK,
} from '../../core';
import { parseCommandLine } from '../activity/command-effects';
import { RefusalWatch } from '../activity/refusal-watch';
import { TextBetweenRecords } from '../activity/text-between-records';
import type { Bytes, Conversation, ConversationOptions } from '../types';
import { ByteReader } from './byte-reader';
import type { InstrumentLink } from './device-link';
import { withCommandName, notConnectedError } from './errors';
import type { LockedWriter } from './locked-writer';
import { TimeoutScope } from './timeout-scope';

const SILENCE_MS = 4000;
/** How long to wait for the rest of an abandoned reply: in total or, if `answerEnd` is given, between two chunks. */
const LATE_ANSWER_MS = 5000;
/** Maximum pause within a record. */
const RECORD_REST_MS = 500;
const usualEnd = answerEndPattern('anywhere', [...answerEndWords, programmingFailure]);
/** Maximum length of the end of an answer. */
const END_LENGTH = 64;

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
  readonly #writer: LockedWriter;
  readonly lockId: number;
  readonly #options: ConversationOptions;
  readonly #silenceMs: number;
  readonly #chunks: ReadableStreamDefaultReader<Bytes>;
  readonly #timeouts = new TimeoutScope();
  readonly #reader = new ByteReader(() => this.#readChunk());
  /** The pending read. It is kept after a timeout, so that its chunk is not lost. */
  #arriving: Promise<ReadableStreamReadResult<Bytes>> | undefined;
  /** The last received bytes since the last send. */
  #lastBytes: Bytes = new Uint8Array();
  /** The number of received bytes since the last send. */
  #receivedBytes = 0;
  #hasSent = false;
  /** The keyword of the last sent line. */
  command = '';
  #isCutShort = false;
  /** Removes the records of a running measurement from the answer. */
  readonly #text: TextBetweenRecords | undefined;
  #recordsBefore = 0;
  #refusal: RefusalWatch | undefined;

  constructor({ mainReader, mainWriter }: InstrumentLink, lockId: number, options: ConversationOptions) {
    this.#writer = mainWriter;
    this.lockId = lockId;
    this.#options = options;
    this.#silenceMs = options.silenceMs ?? SILENCE_MS;
    if (options.isText) this.#text = new TextBetweenRecords();
    this.#chunks = mainReader.getLosslessReader().readStream.getReader();
    options.signal?.addEventListener('abort', this.#abort);
    if (options.signal?.aborted) this.#abort();
  }

  send = (data: string | Uint8Array, isSecret?: boolean): Promise<void> =>
    this.#timeouts.wait(() => {
      this.#hasSent = true;
      this.#recordsBefore = this.#text?.recordCount ?? 0;
      this.#lastBytes = new Uint8Array();
      this.#receivedBytes = 0;
      if (typeof data === 'string' && !isSecret) this.command = parseCommandLine(data).keyword;
      if (typeof data !== 'string') return this.#writer.write(data, this.lockId);
      if (!this.#text) this.#refusal = new RefusalWatch();
      const shown = this.#options.isUnlogged ? NOTHING : encoder.encode(shownText(data, isSecret));
      return this.#writer.write(encoder.encode(data), this.lockId, shown);
    }, this.#silenceMs);

  readLine = () => this.#reader.readLine();
  readBytes = (count: number) => this.#reader.readBytes(count);
  readSome = (most?: number) => this.#reader.readSome(most);

  async #readChunk(): Promise<Bytes> {
    try {
      const chunk = await this.#nextChunk(this.#timeouts, this.#silenceMs);
      this.#isCutShort = false;
      return chunk;
    } catch (error) {
      this.#isCutShort = !isRefused(error);
      throw error;
    }
  }

  async #nextChunk(patience: TimeoutScope, limitMs: number): Promise<Bytes> {
    const giveUpAt = Date.now() + limitMs;
    let value: Bytes;
    do {
      value = await this.#nextPiece(patience, giveUpAt - Date.now());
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
    const isAnswerDue = this.#hasSent && isGivenUp && !this.#hasAnswerEnded() && !this.#isIgnored;
    this.#options.signal?.removeEventListener('abort', this.#abort);
    this.#timeouts.cancel(errorOfKind('AbortError', 'The conversation is over'));
    return isAnswerDue;
  }

  /** Returns the next bytes of the answer; empty if only records have arrived. */
  async #nextPiece(patience: TimeoutScope, limitMs: number): Promise<Bytes> {
    const next = () => (this.#arriving ??= this.#chunks.read());
    const isCut = this.#text?.isRecordUnfinished === true && limitMs > RECORD_REST_MS;
    const result = await patience.wait(next, isCut ? RECORD_REST_MS : limitMs).catch((error: unknown) => {
      if (isCut && isTimeout(error)) return undefined;
      throw error;
    });
    if (!result) return this.#text!.giveUpRecord();
    if (result.done) throw notConnectedError();
    this.#arriving = undefined;
    this.#receivedBytes += result.value.length;
    if (this.#text) return this.#text.read(result.value);
    this.#refusal?.read(result.value);
    return result.value;
  }

  /** The instrument has sent so many records without answering that it will not answer any more. */
  get #isIgnored(): boolean {
    return this.#lastBytes.length === 0 && (this.#text?.recordCount ?? 0) > this.#recordsBefore;
  }

  #hasAnswerEnded(bytes = this.#lastBytes): boolean {
    if (this.#receivedBytes >= (this.#options.maxReplyLength?.() ?? Infinity)) return true;
    return (this.#options.answerEnd ?? usualEnd).test(decoder.decode(bytes));
  }

  /** Discards the rest of an abandoned answer. Otherwise, the next command would treat it as its own answer. */
  async readOff(): Promise<void> {
    // Other data can follow without a pause. Only if the end of the answer is known, waiting for it has no time limit.
    const giveUpAt = this.#options.answerEnd ? Infinity : Date.now() + LATE_ANSWER_MS;
    const patience = new TimeoutScope();
    try {
      for (let hasEnded = false; !hasEnded;) {
        const before = this.#lastBytes;
        const chunk = await this.#nextChunk(patience, Math.min(LATE_ANSWER_MS, giveUpAt - Date.now()));
        hasEnded = this.#hasAnswerEnded(concatByteList([before, chunk]));
      }
    } catch {
      // a timeout, or the end of the link
    }
  }

  letGo(): void {
    this.#chunks.cancel().catch(() => {});
  }
}

/**
 * Runs a conversation with the link's write lock, or with a lock that the caller already holds. In any case, the lock and the
 * copy are released at the end: immediately, or after the rest of an abandoned answer has been discarded.
 */
export async function converse<T>(
  link: InstrumentLink,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions = {},
): Promise<T> {
  const { existingLockId, signal } = options;
  const lockId = existingLockId ?? (await acquireLock(link.mainWriter, signal));
  const conversation = new OpenConversation(link, lockId, options); // before the first write, so that no answer is missed
  if (!options.isText) link.dataExchanges++;
  const releaseLog = options.isUnlogged ? link.mainReader.holdLog() : undefined;
  let wasGivenUp = false;
  let isAnswerLeft = false;
  const letGo = () => {
    conversation.letGo();
    if (!options.isText) link.dataExchanges--;
    releaseLog?.(wasGivenUp);
    if (existingLockId === undefined) link.mainWriter.releaseLock(lockId);
  };
  try {
    return await talk(conversation);
  } catch (error) {
    wasGivenUp = !isRefused(error) && !isCriticalSystemError(error); // those are answers
    isAnswerLeft = options.leavesLateAnswer === true && isTimeout(error);
    throw isTimeout(error) ? withCommandName(conversation.command, error) : error;
  } finally {
    if (conversation.end(wasGivenUp) && !isAnswerLeft) {
      const free = conversation.readOff().then(letGo);
      if (existingLockId !== undefined) await free; // the caller continues with a clean link
    } else letGo();
  }
}
