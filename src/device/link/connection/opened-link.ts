import { isErrorOfKind, isTimeout, LogMap, reportFailure } from '../../../core';
import type { ConnectionType, NetworkDescriptor, StreamConnection, UartDescriptor } from '../../types';
import { CONNECTION_CLOSED, LOGIN_REFUSED, TOO_MANY_CONNECTIONS } from '../errors';

export type InstrumentDescriptor = NetworkDescriptor | UartDescriptor;

/** A link that stands, on its way to the device. */
export interface OpenedLink {
  descriptor: InstrumentDescriptor;
  /** Of the usage event that is sent once the device has the link. */
  usage: { name: string; properties: Record<string, unknown> };
  /** The device did not take the link. */
  reportFailure(error: unknown): Promise<void>;
}

/** What closes a connection for its descriptor. */
export function createCloser(connection: StreamConnection): () => Promise<void> {
  return () =>
    connection.disconnect().catch((error: unknown) => console.log('Closing the link failed', error));
}

/** What to do when the instrument behind an open link can't be used. */
export function adviceFor(error: unknown, type: ConnectionType): string | undefined {
  if (isErrorOfKind(error, TOO_MANY_CONNECTIONS)) {
    return 'Another program is connected to this instrument. Disconnect it there, then connect again.';
  }
  if (isErrorOfKind(error, LOGIN_REFUSED)) {
    return 'Check the username and password. If these fields are not shown, turn on Advanced mode on the Software page.';
  }
  if (isErrorOfKind(error, CONNECTION_CLOSED)) {
    return 'The instrument may be restarting, or it has lost power. Wait a minute, then connect again.';
  }
  if (!isTimeout(error)) return undefined;
  return type === 'UART'
    ? 'Check the port, the cable and the power supply, then connect again.'
    : 'Check the address and the power supply, then connect again.';
}

export function reportConnectFailure(error: unknown, message: string, advice?: string): Promise<void> {
  return reportFailure(error, {
    code: LogMap.INSTRUMENT_CONNECT_FAILED,
    message,
    advice,
    topic: 'connection',
  });
}
