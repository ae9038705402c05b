// Each error that a test didn't expect fails it: nobody reads the log of a run that has passed.
import { format } from 'node:util';
import { afterAll, afterEach } from 'vitest';

type Expected = string | RegExp | ((error: string) => boolean);

const showError = console.error;
let expected: Expected[] = [];
let errors: { text: string; values: unknown[] }[] = [];

/** The test brings about errors that hold this text, match it, or are accepted by the function. */
export function expectErrors(...more: Expected[]): void {
  expected.push(...more);
}

function isExpected(text: string): boolean {
  return expected.some((one) =>
    typeof one === 'function' ? one(text) : typeof one === 'string' ? text.includes(one) : one.test(text),
  );
}

/** Looks at them only now, since what a test expects it may say at any time. */
function failForUnexpected(): void {
  const unexpected = errors.filter(({ text }) => !isExpected(text));
  [expected, errors] = [[], []];
  if (unexpected.length === 0) return;
  for (const { values } of unexpected) showError(...values);
  const list = unexpected.map(({ text }) => text).join('\n');
  throw new Error(
    `Errors came that the test did not expect; if they belong to it, say \`expectErrors\`:\n${list}`,
  );
}

console.error = (...values: unknown[]) => {
  const texts = values.map((value) => (value instanceof Error ? `${value.name}: ${value.message}` : value));
  errors.push({ text: format(...texts), values });
};

afterEach(failForUnexpected);
afterAll(failForUnexpected);
