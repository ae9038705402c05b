import { endLink, workLostOnDisconnect } from '../../app';
import { useConnectionStore } from '../../device';
import { confirm, type Question } from './confirm';

/** Undefined if no work would end with the connection, or if there is no connection. */
function disconnectQuestion(): Question | undefined {
  const losses = workLostOnDisconnect();
  if (losses.length === 0 || !useConnectionStore().isConnected) return undefined;
  return {
    title: 'Disconnect',
    message: [...losses, 'Do you want to disconnect?'].join(' '),
    confirmLabel: 'Disconnect',
  };
}

/** Disconnects from the instrument, or cancels connecting. Asks first if this would stop any work. */
export async function disconnect(): Promise<void> {
  if (!disconnectQuestion() || (await confirm(disconnectQuestion))) await endLink();
}
