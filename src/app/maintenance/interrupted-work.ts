import { Loading } from 'quasar';
import { watch } from 'vue';
import { withTimeout } from '../../core';
import { useConnectionStore } from '../../device';
import { useAppStore } from '../app-store/app-store';
import { endConversions, isConverting } from '../conversion/running-conversions';
import { useGnssLink } from '../gnss/gnss-link';
import { useGnssStore } from '../gnss/gnss-store';
import { explainInterruption } from './interruption';
import { useRecorderStore } from './recorder-store';
import { runningWork } from './running-work';

// What the user would lose, though it keeps nothing and nobody from the instrument: he is asked before it ends.

/** A disk that hangs doesn't keep the window open. */
const SAVE_LIMIT_MS = 30_000;
const OVERLAY_DELAY_MS = 500;

/** What the end of the link to the instrument would end, a sentence each. */
export function workLostOnDisconnect(): string[] {
  const work = runningWork();
  const { isRecording } = useConnectionStore().device.state;
  const { firmwarePageState } = useAppStore();
  return [
    ...(isRecording.value
      ? ['A recording is in progress. It will stop, and the data recorded so far will be kept.']
      : []),
    ...(work ? [`${work.text}. This will be interrupted.`] : []),
    ...(firmwarePageState.hasStarted ? [explainInterruption(firmwarePageState)] : []),
  ];
}

/** What the end of the page would end, when the window closes or the application is loaded again. */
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

/** The page has to complete something first, or to ask, before it goes. */
export function blocksClosing(): boolean {
  return useConnectionStore().isConnected || isSaving() || workLostOnClose().length > 0;
}

/** Ends the link to the instrument, as the user has agreed to. */
export async function endLink(): Promise<void> {
  const recorder = useRecorderStore();
  if (recorder.downloading) recorder.cancelDownload(); // which is no failure then
  await useConnectionStore().disconnect();
}

/** Ends everything, as the user has agreed to. Each file is complete then, or removed where that can't be. */
export async function endAllWork(): Promise<void> {
  const { isConnected, device } = useConnectionStore();
  const endOfDownload = () => withTimeout(SAVE_LIMIT_MS, useRecorderStore().endOfDownload());
  // A slow disk takes its time. What the user began meanwhile would end with the page, unasked.
  Loading.show({ delay: OVERLAY_DELAY_MS, message: 'Finishing your files. Hang on...' });
  await Promise.allSettled([
    endConversions(),
    useGnssLink().disconnect({ quiet: true }),
    // A link that was lost may have left a recording whose file is still being completed.
    (isConnected ? endLink() : device.disconnect()).then(endOfDownload),
  ]);
  Loading.hide();
}

/**
 * The program that provides sockets and ports has ended: ends what needs them, and completes every file, however long
 * that takes.
 */
export async function completeFiles(): Promise<string | undefined> {
  const connection = useConnectionStore();
  const { isRecording, isSavingRecording, isRecordingSaved } = connection.device.state;
  const hasRecording = isRecording.value || isSavingRecording.value;
  const hasLink = connection.isConnecting || connection.isReconnecting || connection.isConnected;
  await Promise.allSettled([
    useGnssLink().disconnect({ quiet: true }),
    hasLink ? connection.disconnect() : connection.device.disconnect(), // a reconnect would try for ever
  ]);
  const isBusy = () => isSaving() || isConverting();
  if (isBusy()) await new Promise((resolve) => watch(isBusy, resolve, { once: true, flush: 'sync' }));
  if (!hasRecording || isRecordingSaved.value) return undefined;
  return (
    'The recording could not be saved completely. ' +
    'If there is a backup copy, the application offers that copy the next time you start it.'
  );
}
