// An error that a test doesn't expect fails the test, because nobody reads the log of a run that has passed.
import { format } from 'node:util';
import { afterAll, afterEach } from 'vitest';

type Expected = string | RegExp | ((error: string) => boolean);

const showError = console.error;
let expected: Expected[] = [];
let errors: { text: string; values: unknown[] }[] = [];

/** Allows errors that contain a text, match an expression, or are accepted by a function. */
export function expectErrors(...more: Expected[]): void {
  expected.push(...more);
}

function isExpected(text: string): boolean {
  return expected.some((one) =>
    typeof one === 'function' ? one(text) : typeof one === 'string' ? text.includes(one) : one.test(text),
  );
}

/** Errors are checked at the end of the test, because it may call `expectErrors` at any time. */
function failForUnexpected(): void {
  const unexpected = errors.filter(({ text }) => !isExpected(text));
  [expected, errors] = [[], []];
  if (unexpected.length === 0) return;
  for (const { values } of unexpected) showError(...values);
  const list = unexpected.map(({ text }) => text).join('\n');
  throw new Error(
    `The test did not expect these errors. If they are part of the test, call \`expectErrors\`:\n${list}`,
  );
}

console.error = (...values: unknown[]) => {
  const texts = values.map((value) => (value instanceof Error ? `${value.name}: ${value.message}` : value));
  errors.push({ text: format(...texts), values });
};

afterEach(failForUnexpected);
afterAll(failForUnexpected);
