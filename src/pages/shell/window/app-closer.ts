import { endAllWork, workLostOnClose, useAppStore } from '../../../app';
import { sleep } from '../../../core';
import { useConnectionStore } from '../../../device';
import { confirm, type Question } from '../../shared/confirm';
import { createWindowActions } from './window-actions';

/** Time for the instrument to notice the disconnect before the application ends. */
const PAUSE_AFTER_DISCONNECT_MS = 1000;

let hasEndedAll = false;

/**
 * Returns whether the user has agreed to close, and all work was stopped. The page then closes without another question,
 * even if a file on a hanging disk is still open. Clears the flag.
 */
export function consumeCloseApproval(): boolean {
  const mayGo = hasEndedAll;
  hasEndedAll = false; // if the page stays open anyway, new work may start
  return mayGo;
}

export function createAppCloser() {
  const appStore = useAppStore();
  const connectionStore = useConnectionStore();
  const { close, prepareClose } = createWindowActions();

  /** Evaluated again while the question is open, since the work that it names can end by itself. */
  function closeQuestion(): Question {
    const { isConnected } = connectionStore;
    const losses = workLostOnClose();
    const connection =
      'An instrument is currently connected. Closing the software will disconnect the instrument.';
    const work = losses.length > 0 ? 'Work in progress' : 'Close software';
    return {
      title: isConnected ? 'Instrument connected' : work,
      message: [...(isConnected ? [connection] : []), ...losses, 'Do you want to close the software?'].join(
        ' ',
      ),
      confirmLabel: 'Close software',
    };
  }

  async function confirmCloseWhileConnected(): Promise<boolean> {
    if (!connectionStore.isConnected && workLostOnClose().length === 0) return true;
    return confirm(closeQuestion);
  }

  async function closeApp(): Promise<void> {
    if (!(await confirmCloseWhileConnected())) return;
    prepareClose();
    const { isConnected } = connectionStore;
    await endAllWork();
    if (isConnected) await sleep(PAUSE_AFTER_DISCONNECT_MS);
    await appStore.logUnmount();
    hasEndedAll = true;
    close();
  }

  return { closeApp, confirmCloseWhileConnected };
}
