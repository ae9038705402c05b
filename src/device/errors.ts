import { errorOfKind, errorText, isCancelled, isErrorOfKind, isNotConnected } from '../core';

export const notConnectedError = (message = 'Not connected to instrument') =>
  errorOfKind('NotConnectedError', message);

export const TOO_MANY_CONNECTIONS = 'TooManyConnectionsError';
export const LOGIN_REFUSED = 'LoginRefusedError';
export const CONNECTION_CLOSED = 'ConnectionClosedError';
export const connectionClosedError = () =>
  errorOfKind(CONNECTION_CLOSED, 'The instrument closed the connection');

export const FOREIGN_DEVICE = 'ForeignDeviceError';
export const FOREIGN_DEVICE_TEXT =
  'This does not look like data from a Talvane. Choose another port, or check the cable.';
export const foreignDeviceError = () => errorOfKind(FOREIGN_DEVICE, FOREIGN_DEVICE_TEXT);

/** The error for a refusal in a reply that was read as text. */
export const refusedError = (message: string) => errorOfKind('RefusedError', message);

const NOT_SENT = 'NotSentError';
/** A timeout before the command was sent. The instrument can't have executed it. */
export function notSentError(): Error {
  const message = 'Timed out: the instrument has not answered an earlier command yet.';
  return errorOfKind('TimeoutError', message, errorOfKind(NOT_SENT, message));
}
export const isNotSent = (error: unknown): boolean => isErrorOfKind(error, NOT_SENT);

/** Adds the name of the failed command to an error's text. The kind of the error stays the same. */
export function withCommandName(name: string, error: unknown): unknown {
  const text = errorText(error);
  const hasFailed = !isNotConnected(error) && !isCancelled(error);
  if (!name || !hasFailed || text.startsWith(`${name}: `)) return error;
  return errorOfKind(error instanceof Error ? error.name : 'Error', `${name}: ${text}`, error);
}

/** An `AbortError`, since nothing has failed: work for one instrument must not run on another one. */
export const differentInstrumentError = (known: number, found: number | undefined) =>
  errorOfKind('AbortError', `A different instrument is connected: SN ${found} instead of SN ${known}`);
