import { isCriticalSystemError, isErrorOfKind, isNotConnected } from '../../core';
import { FOREIGN_DEVICE } from '../link/errors';
import type { Device } from '../types';
import type { InstrumentFacts } from './instrument-facts';

const SILENCE_MS = 5000;
/** Maximum number of lines to skip. Late answers have fewer lines. */
const MAX_LINES = 100;

/** Asks a second time if the question or the answer was lost or damaged. */
export async function askTwice<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
  try {
    return await ask();
  } catch (error) {
    const isFinal =
      isNotConnected(error) || isCriticalSystemError(error) || isErrorOfKind(error, FOREIGN_DEVICE);
    if (isFinal) throw error;
    return ask();
  }
}

const MAX_ANSWERS = 5;

/**
 * Asks until two answers agree, or one agrees with the known answer. A plain answer has no checksum, and a serial line can
 * change a digit in it.
 */
export async function askUntilConfirmed<Reply>(ask: () => Promise<Reply>, known?: Reply): Promise<Reply> {
  const answers = new Set([JSON.stringify(known)]);
  while (answers.size <= MAX_ANSWERS) {
    const reply = await askTwice(ask);
    const text = JSON.stringify(reply);
    if (answers.has(text)) return reply;
    answers.add(text);
  }
  throw new Error('The instrument sends different values each time');
}

/**
 * Like `askUntilConfirmed`, for a list. Each line is confirmed separately, because a line can contain a value that keeps
 * changing: such a line is returned as it was in the last answer.
 */
export async function askForLines(ask: () => Promise<string[]>): Promise<string[]> {
  const [first, second] = [await askTwice(ask), await askTwice(ask)];
  if (String(first) === String(second)) return second;
  const third = await askTwice(ask);
  const isComplete = first.length === third.length && second.length === third.length;
  if (!isComplete) return askUntilConfirmed(ask); // a line end was damaged
  return third.map((line, index) => (first[index] === second[index] ? second[index] : line));
}

/**
 * Checks after a lost answer whether the instrument still responds. It has to send its name and the known serial number, so
 * that a late answer is not treated as the answer to the next question.
 */
export async function stillAnswers(
  device: Device,
  { id }: Pick<InstrumentFacts, 'id'>,
  existingLockId?: number,
): Promise<boolean> {
  const { instrumentName, serialNumber } = id;
  if (instrumentName === undefined || serialNumber === undefined) return false;
  const isIdentity = (answer: string) =>
    answer.includes(instrumentName) && answer.split(/[",\s]+/).includes(String(serialNumber));
  try {
    return await device.converse(
      async ({ send, readLine }) => {
        await send('ID\r\n');
        let answer = '';
        for (let count = 0; count < MAX_LINES; count++) {
          const line = await readLine();
          const isEnd = line === 'OK' || line === 'ERROR';
          if (line === 'OK' && isIdentity(answer)) return true;
          answer = isEnd ? '' : `${answer} ${line}`;
        }
        return false;
      },
      { silenceMs: SILENCE_MS, isText: true, isUnlogged: true, existingLockId },
    );
  } catch {
    return false;
  }
}
