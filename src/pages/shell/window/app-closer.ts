import { runningWork, useAppStore, useGnssLink, useRecorderStore } from '../../../app';
import { sleep, withTimeout } from '../../../core';
import { useConnectionStore } from '../../../device';
import { confirm } from '../../shared/confirm';
import { createWindowActions } from './window-actions';

/** The instrument gets this long to notice before the application is gone. */
const PAUSE_AFTER_DISCONNECT_MS = 1000;
/** A disk that hangs doesn't keep the window open. */
const SAVE_LIMIT_MS = 30_000;

export function createAppCloser() {
  const appStore = useAppStore();
  const connectionStore = useConnectionStore();
  const gnssLink = useGnssLink();
  const recorder = useRecorderStore();
  const { close } = createWindowActions();

  async function confirmCloseWhileConnected(): Promise<boolean> {
    const { isConnected } = connectionStore;
    const work = runningWork()?.text; // an upgrade is without a link for a while
    if (!isConnected && !work) return true;
    const parts = [
      isConnected &&
        'An instrument is currently connected. Closing the software will disconnect the instrument.',
      connectionStore.device.isRecording &&
        'A recording is running, and will end with the file as it is then.',
      work && `${work}, which will be broken off.`,
      'Do you want to close the software?',
    ];
    return confirm({
      title: isConnected ? 'Instrument connected' : 'Instrument in use',
      message: parts.filter(Boolean).join(' '),
      confirmLabel: 'Close software',
    });
  }

  async function closeApp(): Promise<void> {
    if (!(await confirmCloseWhileConnected())) return;
    await gnssLink.disconnect({ quiet: true }); // completes its file
    const { isConnected } = connectionStore;
    if (isConnected) await connectionStore.disconnect();
    // A link that was lost by itself has broken off the download as well.
    await withTimeout(SAVE_LIMIT_MS, recorder.endOfDownload()).catch(() => {});
    if (isConnected) await sleep(PAUSE_AFTER_DISCONNECT_MS);
    await appStore.logUnmount();
    close();
  }

  return { closeApp, confirmCloseWhileConnected };
}
