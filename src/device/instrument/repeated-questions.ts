import { isCriticalSystemError, isErrorOfKind, isNotConnected } from '../../core';
import { FOREIGN_DEVICE } from '../errors';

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

/** Asks until two answers agree. A plain answer has no checksum, and a serial line can change a digit in it. */
async function askUntilConfirmed<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
  const answers = new Set<string>();
  while (answers.size < MAX_ANSWERS) {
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
