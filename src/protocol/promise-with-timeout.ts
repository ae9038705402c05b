import { errorOfKind } from './errors';

/** Waits for the operation, but no longer than the limit. Every failure arrives as an error that names it in its text. */
export async function promiseWithTimeout<T>(timeoutMs: number, operation: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeLimit = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () => reject(errorOfKind('TimeoutError', `Timed out after ${timeoutMs} ms.`)),
      timeoutMs,
    );
  });
  try {
    return await Promise.race([operation, timeLimit]);
  } catch (failure) {
    throw new Error(String(failure), { cause: failure });
  } finally {
    clearTimeout(timer);
  }
}
