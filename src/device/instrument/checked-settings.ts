import { askTwice } from './lost-answers';

// A serial line can turn a digit into another one, and neither a plain command nor its answer has a checksum.

type Values = Readonly<Record<string, unknown>>;

const MAX_ANSWERS = 5;

/** Some switches are sent as 1 or 0, but read as true or false. */
const plain = (value: unknown) => (typeof value === 'boolean' ? Number(value) : value);

function isSame(one: unknown, other: unknown): boolean {
  return plain(one) === plain(other) || (Number.isNaN(one) && Number.isNaN(other));
}

/**
 * Asks until each value is confirmed: by another answer, or by the known value. A value that is different in each answer
 * changes by itself. Its newest value is returned.
 */
export async function askForSettings(ask: () => Promise<Values>, known: Values = {}): Promise<Values> {
  const seen = [known];
  const confirmed: Record<string, unknown> = {};
  for (;;) {
    const answer = await askTwice(ask);
    const open = Object.keys({ ...known, ...answer }).filter((name) => !(name in confirmed));
    for (const name of open) {
      if (seen.some((values) => isSame(values[name], answer[name]))) confirmed[name] = answer[name];
    }
    const changing = open.filter((name) => !(name in confirmed));
    if (changing.length === 0 || seen.length === MAX_ANSWERS) {
      const settings = Object.entries({ ...answer, ...confirmed }).filter(([, value]) => value !== undefined);
      return Object.fromEntries(settings);
    }
    seen.push(answer);
  }
}
