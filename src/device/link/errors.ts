import { errorOfKind } from '../../core';

export const notConnected = (message = 'Not connected to instrument') =>
  errorOfKind('NotConnectedError', message);

export const TOO_MANY_CONNECTIONS = 'TooManyConnectionsError';
export const LOGIN_REFUSED = 'LoginRefusedError';
export const CONNECTION_CLOSED = 'ConnectionClosedError';
export const connectionClosed = () => errorOfKind(CONNECTION_CLOSED, 'The instrument closed the connection');

/** For a reply that was read as text. */
export const refused = (message = 'ERROR') => errorOfKind('RefusedError', message);
