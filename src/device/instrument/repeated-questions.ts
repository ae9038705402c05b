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

export type Values = Readonly<Record<string, unknown>>;

const MAX_ANSWERS = 5;

/** Some switches are sent as 1 or 0, but read as true or false. */
const plain = (value: unknown) => (typeof value === 'boolean' ? Number(value) : value);

export function isSame(one: unknown, other: unknown): boolean {
  return plain(one) === plain(other) || (Number.isNaN(one) && Number.isNaN(other));
}

/**
 * Asks until each value is confirmed: by another answer, or by the known value. A plain answer has no checksum, and a serial
 * line can change a digit in it. A value that is different in each answer changes by itself: `changing` contains its name, and
 * the newest value is returned.
 * @param ask returns named values, or a list
 */
export async function askUntilConfirmed<Answer extends object>(
  ask: () => Promise<Answer>,
  known?: Partial<Answer>,
): Promise<{ values: Answer; changing: readonly string[] }> {
  const seen: Values[] = known ? [known as Values] : [];
  const confirmed: Record<string, unknown> = {};
  for (let count = 1; ; count++) {
    const answer = (await askTwice(ask)) as Values;
    const names = Object.keys(Object.assign({}, ...seen, answer));
    const open = names.filter((name) => !(name in confirmed));
    for (const name of open) {
      if (seen.some((values) => isSame(values[name], answer[name]))) confirmed[name] = answer[name];
    }
    const changing = open.filter((name) => !(name in confirmed));
    if (changing.length === 0 || count === MAX_ANSWERS) {
      const values = Object.entries({ ...answer, ...confirmed }).filter(([, value]) => value !== undefined);
      return { values: Object.fromEntries(values) as Answer, changing };
    }
    seen.push(answer);
  }
}
