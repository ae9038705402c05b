import { withTimeout } from '../basics';

/** Returns the result of the operation, or fails after `timeoutMs` milliseconds. */
export function promiseWithTimeout<T>(timeoutMs: number, operation: Promise<T>): Promise<T> {
  return withTimeout(timeoutMs, operation, `Timed out after ${timeoutMs} ms.`);
}
