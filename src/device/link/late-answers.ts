import { errorOfKind, isTimeout, sleep, withTimeout } from '../../core';
import { notSentError } from '../errors';
import { modelNames } from '../text/restart';
import type { Conversation } from '../types';

/**
 * An answer does not say to which question it belongs. If a question has ended without its answer, the answer can still
 * arrive, and would be treated as the answer to the next question. So ID is sent before the next question: the instrument
 * answers in the order of the questions, and everything before the answer to ID is late.
 */
export interface LateAnswers {
  /** The question that is sent next. A measuring instrument refuses ID, but answers GETERROR. */
  readonly question: 'ID' | 'GETERROR';
  /** How many answers to this question can arrive. If there are several, the first proves nothing. */
  readonly answersDue: number;
  /** The late answer is data: it can be long, and contain anything. */
  readonly isData: boolean;
}

/** @param command the keyword of the question that has ended without its answer */
export const lateAnswersAfter = (command: string, isData = false): LateAnswers => ({
  question: 'ID',
  answersDue: isData || command === 'ID' ? 1 : 0,
  isData,
});

/** Maximum time to wait for late answers. */
export const LATE_ANSWER_MS = 5000;
/** Time after which a question is sent again over a serial line, where it can be lost. */
const LOST_AFTER_MS = 2500;
const SERIAL_REST_MS = 20;
/** More than the rest of any log takes on a slow line. */
const MAX_DATA_MS = 5 * 60_000;
/** Maximum length of the answers to both questions. */
const MAX_ANSWER_LENGTH = 2048;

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
 * Returns which answers can still arrive after this text: none, answers to the other question, or the same as before.
 * @param text everything that has arrived since the question was first sent
 */
function readLateAnswers(late: LateAnswers, text: string, identity: RegExp): LateAnswers | undefined {
  const { question, answersDue, isData } = late;
  const answer = question === 'ID' ? identity : lastError;
  const isAnswered = (isData ? onlyBeforeRecords(answer) : answer).test(text);
  if (isAnswered && answersDue === 1) return undefined;
  const isRefused = question === 'ID' && refusal.test(text); // by a measuring instrument, or the late answer is a refusal
  if (!isAnswered && !isRefused) return late;
  return { ...late, question: question === 'ID' ? 'GETERROR' : 'ID', answersDue: 0 };
}

interface Options {
  /** Of the instrument that has to answer; undefined if a different one may answer too. */
  serialNumber?: number;
  isSerial: boolean;
  /**
   * Maximum time to wait for an answer. All answers together may take twice as long. If the late answer is data, its
   * arrival extends this time.
   */
  limitMs: number;
  /** Called with each change. */
  onChange(late: LateAnswers | undefined): void;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder('latin1'); // one character for each byte

/** Asks until no late answer can follow. */
export async function skipLateAnswers(
  { send, readSome }: Conversation,
  late: LateAnswers | undefined,
  { serialNumber, isSerial, limitMs, onChange }: Options,
): Promise<void> {
  const pattern = identityPattern(serialNumber);
  const endAt = performance.now() + (late?.isData ? MAX_DATA_MS : 2 * limitMs);
  let giveUpAt = performance.now() + limitMs;
  const leftMs = () => Math.max(0, giveUpAt - performance.now());

  async function ask(asked: LateAnswers): Promise<void> {
    if (isSerial) await sleep(SERIAL_REST_MS);
    late = { ...asked, answersDue: asked.answersDue + 1 };
    onChange(late);
    const line = encoder.encode(`${asked.question}\r\n`); // as bytes, since a refusal is no failure here
    await withTimeout(leftMs(), send(line));
  }

  let reading: Promise<Uint8Array> | undefined;
  /** Returns undefined if nothing has arrived in time. */
  async function read(): Promise<Uint8Array | undefined> {
    reading ??= readSome();
    try {
      const chunk = await withTimeout(isSerial ? Math.min(leftMs(), LOST_AFTER_MS) : leftMs(), reading);
      reading = undefined;
      return chunk;
    } catch (error) {
      if (isTimeout(error)) return undefined;
      throw error;
    }
  }

  let text = '';
  for (let isDue = true; late;) {
    if (isDue) await ask(late);
    const chunk = await read();
    if (chunk) text += decoder.decode(chunk);
    if (!late.isData && text.includes(`${breakdown}\r\n`))
      throw errorOfKind('CriticalSystemError', breakdown);
    const next = chunk ? readLateAnswers(late, text, pattern) : late;
    const isAnswered = next !== late;
    if (isAnswered || (chunk && late.isData)) giveUpAt = Math.min(performance.now() + limitMs, endAt);
    if (leftMs() === 0) throw notSentError();
    text = isAnswered ? '' : text.slice(-MAX_ANSWER_LENGTH);
    isDue = isAnswered || !chunk;
    late = next;
    if (isAnswered) onChange(late);
  }
}
