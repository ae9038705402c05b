import { errorOfKind } from './errors';

export function sleep(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/**
 * The operation's result, or a failure once `ms` milliseconds have passed. The operation goes on.
 * Every failure arrives as a new error made from its text ("Error: ERROR"), with the failure as its cause.
 */
export async function withTimeout<T>(ms: number, operation: PromiseLike<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(errorOfKind('TimeoutError', `Timed out in ${ms} ms.`)), ms);
  });
  try {
    return await Promise.race([operation, timeout]);
  } catch (error) {
    throw new Error(String(error), { cause: error });
  } finally {
    clearTimeout(timer);
  }
}
