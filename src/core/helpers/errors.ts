export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** The text of an error's cause, for the log. */
export function errorCauseText(value: unknown): string {
  if (!(value instanceof Error) || !value.cause) return 'Unknown';
  return value.cause instanceof Error ? value.cause.message : jsonOrText(value.cause);
}

function jsonOrText(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value); // a circle or a big integer has no JSON form
  }
}

/**
 * An error's kind is its name, as the platform has it ("TimeoutError", "AbortError"); texts are for people.
 * Whoever wraps an error passes it on as the cause, so the kind is looked for there too.
 */
export function isErrorOfKind(error: unknown, kind: string): boolean {
  for (let current = error, depth = 0; current instanceof Error && depth < 10; depth++) {
    if (current.name === kind) return true;
    current = current.cause;
  }
  return false;
}

export function errorOfKind(kind: string, message: string, cause?: unknown): Error {
  const error = new Error(message, cause === undefined ? undefined : { cause });
  // As a text it's an error like any other: that is for people.
  return Object.defineProperties(error, {
    name: { value: kind },
    toString: { value: () => `Error: ${message}` },
  });
}

/** No answer came in time. */
export const isTimeout = (error: unknown): boolean => isErrorOfKind(error, 'TimeoutError');

/** The user changed their mind: nothing has failed. */
export const isCancelled = (error: unknown): boolean => isErrorOfKind(error, 'AbortError');

/** There is no link to the instrument, or it was lost. */
export const isNotConnected = (error: unknown): boolean => isErrorOfKind(error, 'NotConnectedError');

/** The instrument answered ERROR; GETERROR tells why. */
export const isRefused = (error: unknown): boolean => isErrorOfKind(error, 'RefusedError');

/** The instrument broke down and wants a new connection. */
export const isCriticalSystemError = (error: unknown): boolean => isErrorOfKind(error, 'CriticalSystemError');
