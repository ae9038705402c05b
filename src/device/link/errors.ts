import { errorOfKind } from '../../core';

export const notConnected = (message = 'Not connected to instrument') =>
  errorOfKind('NotConnectedError', message);

export const TOO_MANY_CONNECTIONS = 'TooManyConnectionsError';
export const LOGIN_REFUSED = 'LoginRefusedError';
export const CONNECTION_CLOSED = 'ConnectionClosedError';
export const connectionClosed = () => errorOfKind(CONNECTION_CLOSED, 'The instrument closed the connection');

/** For a reply that was read as text. */
export const refused = (message = 'ERROR') => errorOfKind('RefusedError', message);

/** Nothing has failed: work that was meant for the one is not done on the other. */
export const anotherInstrument = (known: number, found: number | undefined) =>
  errorOfKind('AbortError', `Another instrument is on the serial line: SN ${found} in place of SN ${known}`);
