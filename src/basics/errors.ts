export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/**
 * The kind of an error is its name, as in the platform's own errors ("TimeoutError", "AbortError"). Code that wraps an
 * error passes it on as the cause, so the causes are searched too.
 */
export function isErrorOfKind(error: unknown, kind: string): boolean {
  for (let current = error, depth = 0; current instanceof Error && depth < 10; depth++) {
    if (current.name === kind) return true;
    current = current.cause;
  }
  return false;
}

/** Creates an error whose text begins with "Error: ", whatever its kind: the text is for people. */
export function errorOfKind(kind: string, message: string, cause?: unknown): Error {
  const error = new Error(message, cause === undefined ? undefined : { cause });
  return Object.defineProperties(error, {
    name: { value: kind },
    toString: {
      value(this: Error) {
        return `Error: ${this.message}`;
      },
    },
  });
}

/** The time limit of an operation has passed. */
export const isTimeout = (error: unknown): boolean => isErrorOfKind(error, 'TimeoutError');

/** The user canceled the operation, so nothing has failed. */
export const isCancelled = (error: unknown): boolean => isErrorOfKind(error, 'AbortError');

/** There is no connection to the instrument, or the connection was lost. */
export const isNotConnected = (error: unknown): boolean => isErrorOfKind(error, 'NotConnectedError');

/** The instrument answered ERROR. The command GETERROR returns the reason. */
export const isRefused = (error: unknown): boolean => isErrorOfKind(error, 'RefusedError');

/** The instrument answered CRITICAL SYSTEM ERROR and needs a new connection. */
export const isCriticalSystemError = (error: unknown): boolean => isErrorOfKind(error, 'CriticalSystemError');
