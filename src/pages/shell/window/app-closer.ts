import { endAllWork, workLostOnClose, useAppStore } from '../../../app';
import { sleep } from '../../../core';
import { useConnectionStore } from '../../../device';
import { confirm, type Question } from '../../shared/confirm';
import { createWindowActions } from './window-actions';

/** The instrument gets this long to notice before the application is gone. */
const PAUSE_AFTER_DISCONNECT_MS = 1000;

let hasEndedAll = false;

/** Whether all work has just been ended for this close. Then nothing keeps the page, not even a file on a disk that hangs. */
export function consumeCloseApproval(): boolean {
  const mayGo = hasEndedAll;
  hasEndedAll = false; // a page that stays all the same may have new work
  return mayGo;
}

export function createAppCloser() {
  const appStore = useAppStore();
  const connectionStore = useConnectionStore();
  const { close, prepareClose } = createWindowActions();

  /** Everything that closing would end may have ended by itself while the question is open. */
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
