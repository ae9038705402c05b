import { useAppStore, useGnssLink } from '../../../app';
import { sleep } from '../../../core';
import { useConnectionStore } from '../../../device';
import { confirm } from '../../shared/confirm';
import { createWindowActions } from './window-actions';

/** The instrument gets this long to notice before the application is gone. */
const PAUSE_AFTER_DISCONNECT_MS = 1000;

export function createAppCloser() {
  const appStore = useAppStore();
  const connectionStore = useConnectionStore();
  const gnssLink = useGnssLink();
  const { close } = createWindowActions();

  async function confirmCloseWhileConnected(): Promise<boolean> {
    if (!connectionStore.isConnected) return true;
    const recording = connectionStore.device.isRecording
      ? 'A recording is running, and will end with the file as it is then. '
      : '';
    return confirm({
      title: 'Instrument connected',
      message:
        'An instrument is currently connected. Closing the software will disconnect the instrument. ' +
        `${recording}Do you want to close the software?`,
      confirmLabel: 'Close software',
    });
  }

  async function closeApp(): Promise<void> {
    if (!(await confirmCloseWhileConnected())) return;
    await gnssLink.disconnect({ quiet: true }); // completes its file
    if (connectionStore.isConnected) {
      await connectionStore.disconnect();
      await sleep(PAUSE_AFTER_DISCONNECT_MS);
    }
    await appStore.logUnmount();
    close();
  }

  return { closeApp, confirmCloseWhileConnected };
}
