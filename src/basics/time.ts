import { errorOfKind } from './errors';

export function sleep(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/**
 * Returns the result of the operation, or fails after `ms` milliseconds. The operation itself is not stopped.
 * Every failure is a new error made from the text of the original one ("Error: ERROR"), which is its cause.
 */
export async function withTimeout<T>(
  ms: number,
  operation: PromiseLike<T>,
  message = `Timed out in ${ms} ms.`,
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(errorOfKind('TimeoutError', message)), ms);
  });
  try {
    return await Promise.race([operation, timeout]);
  } catch (error) {
    throw new Error(String(error), { cause: error });
  } finally {
    clearTimeout(timer);
  }
}
