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
/** An answer that was given up may still come for so long, or pause for so long when its end was named. */
const LATE_ANSWER_MS = 5000;
/** A record that has begun goes on within this time. */
const RECORD_REST_MS = 500;
/** The last line of most answers, alone or with an NMEA checksum. Binary data may stand right before it. */
const usualEnd = /(OK|ERROR|FAIL|CONFIRM)(\*[0-9A-Fa-f]{2})?\r\n/;
/** The end of an answer is no longer than this. */
const END_LENGTH = 64;

const HIDDEN_LINE = `${SECRET_MASK}\r\n`;
const encoder = new TextEncoder();
const decoder = new TextDecoder('latin1'); // a character for each byte, whatever it is

const NOTHING = new Uint8Array();

/** Nobody who reads along sees a secret. */
export function shownText(text: string, isSecret = false): string {
  return isSecret ? HIDDEN_LINE : maskSecrets(text);
}

const cancelled = (signal: AbortSignal) => errorOfKind('AbortError', 'Cancelled', signal.reason);

/** Waits for its turn, or for the signal: a lock that comes after it is given back. */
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
  readonly #patience = new TimeoutScope();
  readonly #reader = new ByteReader(() => this.#readChunk());
  /** Outlives a wait that was given up, so that its chunk is not lost. */
  #arriving: Promise<ReadableStreamReadResult<Bytes>> | undefined;
  /** What has come last since the last send. */
  #lastBytes: Bytes = new Uint8Array();
  /** Since the last send. */
  #receivedBytes = 0;
  #hasSent = false;
  /** The keyword of the last line that was sent. */
  command = '';
  #isCutShort = false;
  /** Takes out the records of a measurement, which runs on beside the answer. */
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
    this.#patience.wait(() => {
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
      const chunk = await this.#nextChunk(this.#patience, this.#silenceMs);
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

  readonly #abort = () => this.#patience.callOff(cancelled(this.#options.signal!));

  /** Nothing is sent or read any more. Tells whether some of the answer may still come. */
  end(wasGivenUp: boolean): boolean {
    const isGivenUp = wasGivenUp || this.#isCutShort;
    const isAnswerDue = this.#hasSent && isGivenUp && !this.#hasAnswerEnded() && !this.#isIgnored;
    this.#options.signal?.removeEventListener('abort', this.#abort);
    this.#patience.callOff(errorOfKind('AbortError', 'The conversation is over'));
    return isAnswerDue;
  }

  /** Empty when nothing but records has come. */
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

  /** An instrument that has measured on for so long without a word will not answer any more. */
  get #isIgnored(): boolean {
    return this.#lastBytes.length === 0 && (this.#text?.recordCount ?? 0) > this.#recordsBefore;
  }

  #hasAnswerEnded(bytes = this.#lastBytes): boolean {
    if (this.#receivedBytes >= (this.#options.maxReplyLength?.() ?? Infinity)) return true;
    return (this.#options.answerEnd ?? usualEnd).test(decoder.decode(bytes));
  }

  /** Reads off what nobody waits for any more, or the next command would take it for its own answer. */
  async readOff(): Promise<void> {
    // Other data may follow without a pause, so only an end that was named is waited for as long as data comes.
    const giveUpAt = this.#options.answerEnd ? Infinity : Date.now() + LATE_ANSWER_MS;
    const patience = new TimeoutScope();
    try {
      for (let hasEnded = false; !hasEnded;) {
        const before = this.#lastBytes;
        const chunk = await this.#nextChunk(patience, Math.min(LATE_ANSWER_MS, giveUpAt - Date.now()));
        hasEnded = this.#hasAnswerEnded(concatByteList([before, chunk]));
      }
    } catch {
      // silence, or the end of the link
    }
  }

  letGo(): void {
    this.#chunks.cancel().catch(() => {});
  }
}

/**
 * Runs a conversation under the link's write lock, or under the one that its caller holds already. Whatever becomes
 * of it, lock and copy are free afterwards: at once, or when the rest of an answer that was given up has passed.
 */
export async function converse<T>(
  link: InstrumentLink,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions = {},
): Promise<T> {
  const { existingLockId, signal } = options;
  const lockId = existingLockId ?? (await acquireLock(link.mainWriter, signal));
  const conversation = new OpenConversation(link, lockId, options); // before any write, so that no answer is missed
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
      if (existingLockId !== undefined) await free; // the caller goes on with a clean link
    } else letGo();
  }
}
