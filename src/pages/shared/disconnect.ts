import { endLink, workLostOnDisconnect } from '../../app';
import { useConnectionStore } from '../../device';
import { confirm, type Question } from './confirm';

interface Purpose extends Pick<Question, 'title' | 'confirmLabel'> {
  /** What the user wants to do, as a question. */
  question: string;
}

/** Undefined if no work would end with the connection, or if there is no connection. */
function disconnectQuestion({ question, ...labels }: Purpose): Question | undefined {
  const losses = workLostOnDisconnect();
  if (losses.length === 0 || !useConnectionStore().isConnected) return undefined;
  return { ...labels, message: [...losses, question].join(' ') };
}

/**
 * Disconnects from the instrument, or cancels connecting. Asks first if this would stop any work. Returns false if the
 * user has refused.
 */
export async function disconnect(
  purpose: Purpose = {
    title: 'Disconnect',
    question: 'Do you want to disconnect?',
    confirmLabel: 'Disconnect',
  },
): Promise<boolean> {
  const ask = () => disconnectQuestion(purpose);
  if (ask() && !(await confirm(ask))) return false;
  await endLink();
  return true;
}
