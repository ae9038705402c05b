import { isErrorOfKind, isTimeout, LogMap, reportFailure } from '../../core';
import type { ConnectionType, NetworkDescriptor, StreamConnection, UartDescriptor } from '../types';
import { CONNECTION_CLOSED, LOGIN_REFUSED, TOO_MANY_CONNECTIONS } from '../errors';
import { defaultLogin } from './persistent-connection-store';

export type InstrumentDescriptor = NetworkDescriptor | UartDescriptor;

/** An open link that has not been passed to the device yet. */
export interface OpenedLink {
  descriptor: InstrumentDescriptor;
  /** The telemetry event to send after the device has accepted the link. */
  usage: { name: string; properties: Record<string, unknown> };
  /** Called if the device has not accepted the link. */
  reportFailure(error: unknown): Promise<void>;
}

/** Returns the function that closes a connection, for its descriptor. */
export function createCloser(connection: StreamConnection): () => Promise<void> {
  return () =>
    connection.disconnect().catch((error: unknown) => console.log('Closing the link failed', error));
}

const END_TRANSPARENT_MODE =
  'The last connection ended in transparent mode. To end this mode, turn the instrument off and on.';

/**
 * Returns advice for the user if the instrument of an open link can't be used.
 * @param wasTransparent the last connection ended in transparent mode: a unit inside the instrument may have answered
 */
export function adviceFor(error: unknown, type: ConnectionType, wasTransparent: boolean): string | undefined {
  if (isErrorOfKind(error, TOO_MANY_CONNECTIONS)) {
    return 'Another program is connected to this instrument. Disconnect it there, then connect again.';
  }
  if (isErrorOfKind(error, LOGIN_REFUSED)) {
    return (
      `Check the username and password. A new instrument has the username ${defaultLogin.username} and no password. ` +
      'If these fields are not shown, turn on Advanced mode on the Software page.'
    );
  }
  if (isErrorOfKind(error, CONNECTION_CLOSED)) {
    return 'The instrument may be restarting, or it has lost power. Wait a minute, then connect again.';
  }
  const advice = wasTransparent ? [END_TRANSPARENT_MODE] : [];
  if (isTimeout(error)) {
    const parts = type === 'UART' ? 'the port, the cable' : 'the address';
    advice.push(`Check ${parts} and the power supply, then connect again.`);
  }
  return advice.join(' ') || undefined;
}

export function reportConnectFailure(error: unknown, message: string, advice?: string): Promise<void> {
  return reportFailure(error, {
    code: LogMap.INSTRUMENT_CONNECT_FAILED,
    message,
    advice,
    topic: 'connection',
  });
}
