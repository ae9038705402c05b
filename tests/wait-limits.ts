// By default, `vi.waitFor` and `vi.waitUntil` give up after one second, which is too short on a busy machine.
// They also check only every 50 ms, so a test with a fast clock could miss the moment it is waiting for.
import { vi } from 'vitest';

type Options = number | { timeout?: number; interval?: number };

const timeout = 15_000; // less than a test's own limit, so that the error names the wait

function withLongTimeout<Wait extends typeof vi.waitFor | typeof vi.waitUntil>(wait: Wait): Wait {
  const waitLonger = (callback: () => unknown, options: Options = {}) =>
    wait(callback, {
      timeout,
      interval: 1,
      ...(typeof options === 'number' ? { timeout: options } : options),
    });
  return waitLonger as Wait;
}

Object.assign(vi, { waitFor: withLongTimeout(vi.waitFor), waitUntil: withLongTimeout(vi.waitUntil) });
