import { answerEndPattern } from '../../basics';
import { errorOfKind, isTimeout, sleep, withTimeout } from '../../core';
import { notSentError } from '../errors';
import { modelNames } from '../text/restart';
import type { Bytes, Conversation } from '../types';

/** What can still arrive before the answer to the next question. */
interface Expected {
  /** The question that is sent next. A measuring instrument refuses ID, but answers GETERROR. */
  readonly question: 'ID' | 'GETERROR';
  /** How many answers to this question can arrive. If there are several, the first proves nothing. */
  readonly answersDue: number;
  /** The late answer is data: it can be long, and contain anything. */
  readonly isData: boolean;
}

/** Maximum time to wait for late answers. */
export const LATE_ANSWER_MS = 5000;
/** Time after which a question is sent again over a serial line, where it can be lost. */
const LOST_AFTER_MS = 2500;
/** A serial line needs this pause between two commands. */
export const SERIAL_REST_MS = 20;
/** More than the rest of any log takes on a slow line. */
const MAX_DATA_MS = 5 * 60_000;
/**
 * Data arrives faster than this, even over the slowest line. What arrives more slowly is the noise of an open serial line, or
 * the short answers of a different instrument. It must not extend a wait without end.
 */
export const MS_PER_DATA_BYTE = 4;
/** Maximum length of the answers to both questions. */
const MAX_ANSWER_LENGTH = 2048;

const answerEnd = new RegExp(answerEndPattern('anywhere'), 'g');
const refusal = /ERROR\r\n/;
const breakdown = 'CRITICAL SYSTEM ERROR';
const lastError = /\d, *"[^\r\n]*\r\nOK\r\n/;

/**
 * The name can be that of any model. It isn't compared with the known name, which a serial line may have damaged.
 * @param serialNumber undefined to accept a different instrument too
 */
function identityPattern(serialNumber?: number): RegExp {
  const number = serialNumber === undefined ? '' : `[^\\r\\n]*\\b${serialNumber}\\b`;
  return new RegExp(`"[^"\\r\\n]*(${modelNames})[^"\\r\\n]*"${number}[^\\r\\n]*\\r\\nOK\\r\\n`, 'i');
}

/** Data can contain such an answer, but only records follow the real one. */
const onlyBeforeRecords = ({ source, flags }: RegExp) => new RegExp(`${source}(?=$|\\xa5)`, flags);

/**
 * Returns what can still arrive after this text: undefined for nothing, answers to the other question, or the same as before.
 * @param text everything that has arrived since the question was first sent
 */
function readExpected(expected: Expected, text: string, identity: RegExp): Expected | undefined {
  const { question, answersDue, isData } = expected;
  const answer = question === 'ID' ? identity : lastError;
  const isAnswered = (isData ? onlyBeforeRecords(answer) : answer).test(text);
  if (isAnswered && answersDue === 1) return undefined;
  const isRefused = question === 'ID' && refusal.test(text); // by a measuring instrument, or the late answer is a refusal
  if (!isAnswered && !isRefused) return expected;
  return { ...expected, question: question === 'ID' ? 'GETERROR' : 'ID', answersDue: 0 };
}

const encoder = new TextEncoder();
const decoder = new TextDecoder('latin1'); // one character for each byte

/**
 * The late answers of one link. An answer does not say to which question it belongs. If a question has ended without its
 * answer, the answer can still arrive, and would be treated as the answer to the next question. So ID is sent before the
 * next question: the instrument answers in the order of the questions, and everything before the answer to ID is late.
 */
export class LateAnswers {
  readonly #isSerial: boolean;
  readonly #isListening: () => boolean;
  /** The number of the known instrument, by which its answer to ID is recognized. */
  #serialNumber: number | undefined;
  #expected: Expected | undefined;
  /** How many of the last answers the command log doesn't show. */
  #unloggedAnswers = 0;

  /** @param isListening false while the instrument restarts, or while a unit inside it gets each line */
  constructor(isSerial: boolean, isListening: () => boolean) {
    this.#isSerial = isSerial;
    this.#isListening = isListening;
  }

  /** ID would be answered by the known instrument. */
  get canAskIdentity(): boolean {
    return this.isInstrumentKnown && this.#isListening();
  }

  get isInstrumentKnown(): boolean {
    return this.#serialNumber !== undefined;
  }

  get canArrive(): boolean {
    return this.#expected !== undefined;
  }

  get canBeData(): boolean {
    return this.#expected?.isData === true;
  }

  /** Whether an answer to ID does not contain the number of the known instrument. */
  isFromOther(identity: string): boolean {
    return this.#serialNumber !== undefined && !identity.includes(String(this.#serialNumber));
  }

  setSerialNumber(serialNumber: number): void {
    this.#serialNumber = serialNumber;
  }

  /** @param command the keyword of the question that has ended without its answer */
  expect(command: string, { isData = false, isUnlogged = false } = {}): void {
    if (this.#expected) return;
    this.#expected = { question: 'ID', answersDue: isData || command === 'ID' ? 1 : 0, isData };
    this.#unloggedAnswers = isData ? Infinity : Number(isUnlogged);
  }

  /** Returns the part of the received answers that the command log shows. Without the expected answers, this is everything. */
  selectForLog(received: Bytes): Bytes {
    if (this.canArrive) return received;
    const ends = [...decoder.decode(received).matchAll(answerEnd)].map(
      ({ index, 0: end }) => index + end.length,
    );
    return received.subarray(0, ends.at(-1 - this.#unloggedAnswers) ?? 0);
  }

  /**
   * Asks until no late answer can follow.
   * @param limitMs maximum time to wait for an answer. All answers together may take twice as long. If the late answer is
   *   data, its arrival extends this time.
   * @param isAnyNumber a different instrument may answer too
   */
  async skip({ send, readSome }: Conversation, limitMs: number, isAnyNumber: boolean): Promise<void> {
    const identity = identityPattern(isAnyNumber ? undefined : this.#serialNumber);
    const endAt = performance.now() + (this.canBeData ? MAX_DATA_MS : 2 * limitMs);
    let giveUpAt = performance.now() + limitMs;
    const leftMs = () => Math.max(0, giveUpAt - performance.now());

    const ask = async (expected: Expected): Promise<Expected> => {
      if (this.#isSerial) await sleep(SERIAL_REST_MS);
      const line = encoder.encode(`${expected.question}\r\n`); // as bytes, since a refusal is no failure here
      this.#expected = { ...expected, answersDue: expected.answersDue + 1 };
      this.#unloggedAnswers++;
      await withTimeout(leftMs(), send(line));
      return this.#expected;
    };

    let reading: Promise<Uint8Array> | undefined;
    /** Returns undefined if nothing has arrived in time. */
    const read = async (): Promise<Uint8Array | undefined> => {
      reading ??= readSome();
      try {
        const limit = this.#isSerial ? Math.min(leftMs(), LOST_AFTER_MS) : leftMs();
        const chunk = await withTimeout(limit, reading);
        reading = undefined;
        return chunk;
      } catch (error) {
        if (isTimeout(error)) return undefined;
        throw error;
      }
    };

    let text = '';
    for (let isDue = true; this.#expected;) {
      const expected: Expected = isDue ? await ask(this.#expected) : this.#expected;
      const chunk = await read();
      if (chunk) text += decoder.decode(chunk);
      if (!expected.isData && text.includes(`${breakdown}\r\n`))
        throw errorOfKind('CriticalSystemError', breakdown);
      const next = chunk ? readExpected(expected, text, identity) : expected;
      const isAnswered = next !== expected;
      if (isAnswered) giveUpAt = endAt;
      else if (chunk && expected.isData) giveUpAt += chunk.length * MS_PER_DATA_BYTE;
      giveUpAt = Math.min(giveUpAt, performance.now() + limitMs, endAt);
      if (leftMs() === 0) throw notSentError();
      text = isAnswered ? '' : text.slice(-MAX_ANSWER_LENGTH);
      isDue = isAnswered || !chunk;
      this.#expected = next;
    }
  }
}
