// `vi.waitFor` and `vi.waitUntil` give up after a second, which a busy machine may need for what they wait for.
// They look every 50 ms, in which a fast clock runs past a moment that a test waits for.
import { vi } from 'vitest';

type Options = number | { timeout?: number; interval?: number };

const timeout = 15_000; // less than a test's own limit, so that the wait is named

function patient<Wait extends typeof vi.waitFor | typeof vi.waitUntil>(wait: Wait): Wait {
  const waitLonger = (callback: () => unknown, options: Options = {}) =>
    wait(callback, {
      timeout,
      interval: 1,
      ...(typeof options === 'number' ? { timeout: options } : options),
    });
  return waitLonger as Wait;
}

Object.assign(vi, { waitFor: patient(vi.waitFor), waitUntil: patient(vi.waitUntil) });
