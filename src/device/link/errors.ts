export const notConnected = () => new Error('Not connected to instrument');

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

/** No answer came, as the reply parsers and the readers of the link put it. */
export const isTimeout = (error: unknown) => /timed out|timeout/i.test(errorText(error));
