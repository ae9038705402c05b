import { genericError, LogMap } from '../../../core';
import type { NetworkDescriptor, StreamConnection, UartDescriptor } from '../../types';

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
export function closerOf(connection: StreamConnection): () => Promise<void> {
  return () =>
    connection.disconnect().catch((error: unknown) => console.log('Closing the link failed', error));
}

export function reportConnectFailure(error: unknown, message: string, caption?: string): Promise<void> {
  return genericError(error, {
    code: LogMap.INSTRUMENT_CONNECT_FAILED,
    notifyUser: true,
    notifyOptions: { message, caption },
  });
}
