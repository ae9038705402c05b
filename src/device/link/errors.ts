import { errorOfKind } from '../../core';

export const notConnected = (message = 'Not connected to instrument') =>
  errorOfKind('NotConnectedError', message);

/** For a reply that was read as text. */
export const refused = () => errorOfKind('RefusedError', 'ERROR');

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
