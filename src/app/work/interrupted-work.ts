import { Loading } from 'quasar';
import { watch } from 'vue';
import { withTimeout } from '../../core';
import { useConnectionStore } from '../../device';
import { useAppStore } from '../app-store/app-store';
import { endConversions, isConverting } from '../conversion/running-conversions';
import { useGnssLink } from '../gnss/gnss-link';
import { useGnssStore } from '../gnss/gnss-store';
import { consequenceOf, interruptionOf } from '../maintenance/interruption';
import { useRecorderStore } from '../maintenance/recorder-store';
import { runningWork } from './running-work';
import { useUpgradeAdviceStore } from '../maintenance/upgrade-advice-store';

// Work that ends when the user disconnects or closes the application. The user is asked first.

/** Maximum time that the window stays open to complete the file of a download. */
const SAVE_LIMIT_MS = 30_000;
const OVERLAY_DELAY_MS = 500;

/** Work that would be interrupted if the instrument were disconnected, with one text for each. */
export function workLostOnDisconnect(): string[] {
  const work = runningWork();
  const { isRecording } = useConnectionStore().device.state;
  const { firmwarePageState } = useAppStore();
  return [
    ...(isRecording.value
      ? ['A recording is in progress. It will stop, and the data recorded so far will be kept.']
      : []),
    ...(work ? [`${work.text}. This will be interrupted.`] : []),
    ...(firmwarePageState.hasStarted
      ? [consequenceOf(interruptionOf(firmwarePageState), useUpgradeAdviceStore().minutesLeft)]
      : []),
  ];
}

/** Work that would be interrupted if the window were closed or the page reloaded. */
export function workLostOnClose(): string[] {
  return [
    ...workLostOnDisconnect(),
    ...(useGnssStore().gnssRecordingToFile
      ? ['GNSS data is being saved to a file. This will stop, and everything received so far will be kept.']
      : []),
    ...(isConverting() ? ['A file is being converted. The conversion will be canceled.'] : []),
  ];
}

const isSaving = (): boolean =>
  useConnectionStore().device.state.isSavingRecording.value ||
  useGnssStore().isSavingFile ||
  useRecorderStore().downloading !== null;

/** Whether the page has to complete files, disconnect or ask the user before it closes. */
export function blocksClosing(): boolean {
  return useConnectionStore().isConnected || isSaving() || workLostOnClose().length > 0;
}

/** Disconnects from the instrument after the user has confirmed. */
export async function endLink(): Promise<void> {
  const recorder = useRecorderStore();
  if (recorder.downloading) recorder.cancelDownload(); // otherwise the download would report a failure
  await useConnectionStore().disconnect();
}

/** Stops all work after the user has confirmed. Open files are completed, or deleted if they cannot be. */
export async function endAllWork(): Promise<void> {
  const { isConnected, device } = useConnectionStore();
  const endOfDownload = () => withTimeout(SAVE_LIMIT_MS, useRecorderStore().endOfDownload());
  // The disk can be slow. The overlay keeps the user from starting new work, which would end without a question.
  Loading.show({ delay: OVERLAY_DELAY_MS, message: 'Finishing your files. Hang on...' });
  await Promise.allSettled([
    endConversions(),
    useGnssLink().disconnect({ quiet: true }),
    // Without a connection, the file of an interrupted recording may still be open.
    (isConnected ? endLink() : device.disconnect()).then(endOfDownload),
  ]);
  Loading.hide();
}

/**
 * Disconnects and completes every file, without a time limit, after the host process has ended.
 * Returns a text for the user if a recording could not be saved completely.
 */
export async function completeFiles(): Promise<string | undefined> {
  const connection = useConnectionStore();
  const { isRecording, isSavingRecording, isRecordingSaved } = connection.device.state;
  const hasRecording = isRecording.value || isSavingRecording.value;
  const hasLink = connection.isConnecting || connection.isReconnecting || connection.isConnected;
  await Promise.allSettled([
    useGnssLink().disconnect({ quiet: true }),
    hasLink ? connection.disconnect() : connection.device.disconnect(), // a reconnect would never stop trying
  ]);
  const isBusy = () => isSaving() || isConverting();
  if (isBusy()) await new Promise((resolve) => watch(isBusy, resolve, { once: true, flush: 'sync' }));
  if (!hasRecording || isRecordingSaved.value) return undefined;
  return (
    'The recording could not be saved completely. ' +
    'If there is a backup copy, the application offers that copy the next time you start it.'
  );
}
