import { genericInsight, genericLog, LogMap, reportFailure } from '../../core';
import { useAppStore } from '../app-store/app-store';
import type { GnssDataHandler } from './gnss-data-handler';
import { useGnssStore } from './gnss-store';
import { readLink } from './read-link';
import {
  createListedPorts,
  openReceiverOverNetwork,
  openPortByPath,
  type ReceiverLink,
} from './receiver-links';

/** A working receiver sends its first line within this time. */
const FIRST_LINE_LIMIT_MS = 15_000;

const LOSS_ADVICE = 'Check the receiver and its cable, then connect again.';
const FORWARDING_LOSS_ADVICE =
  'GNSS data is no longer forwarded to the instrument. Check the receiver and its cable, connect again, and switch the forwarding on again.';

/** Opens, reads and closes the connection to a GNSS receiver. */
export function createGnssConnection({
  parseGnssData,
  dropUnfinishedLine,
  closeGnssWriter,
}: GnssDataHandler) {
  const appStore = useAppStore();
  const gnssStore = useGnssStore();
  const { openChosenPort, getPortList } = createListedPorts(appStore.isDesktopShell);

  /** Cancels the connection attempt that is running, or ends the connection that it has opened. */
  let current: AbortController | undefined;
  let closeLink: (() => Promise<void>) | undefined;
  let closed: Promise<unknown> = Promise.resolve();

  async function openLink(signal: AbortSignal): Promise<ReceiverLink | undefined> {
    const isNetwork = gnssStore.connectionTab === 'Network';
    const usage = isNetwork ? 'connectEth' : appStore.showDeveloper ? 'connectDevSerial' : 'connectSerial';
    genericInsight('Using feature', { name: 'GnssLogger', function: usage });
    if (isNetwork) return openReceiverOverNetwork({ ...gnssStore.gnssConnection }, signal);
    try {
      if (appStore.showDeveloper) return openPortByPath(gnssStore.gnssDevSerialConnection);
      return await openChosenPort(signal);
    } catch (error) {
      if (signal.aborted) return undefined;
      const message = 'Error when connecting GNSS over serial';
      const advice = error instanceof Error ? error.message : undefined;
      await reportFailure(error, { code: LogMap.CONNECT_TO_GPS_FAILED, message, advice });
      return undefined;
    }
  }

  /** Returns true if the connection is open. Its data is read from then on, even if no view shows it. */
  async function connect(): Promise<boolean> {
    void disconnect({ quiet: true });
    const { signal } = (current = new AbortController());
    gnssStore.gnssConnecting = true;
    gnssStore.lastLines = [];
    await closed; // a port can only be opened after it has been closed
    const link = await openLink(signal);
    if (signal.aborted) {
      await link?.disconnect();
      return false;
    }
    gnssStore.gnssConnecting = false;
    if (!link) return false;
    gnssStore.gnssConnected = true;
    void relayGnssData(link, signal);
    expectFirstLine(signal);
    return true;
  }

  function expectFirstLine(signal: AbortSignal): void {
    const timer = setTimeout(() => {
      gnssStore.showNoGnssDataMessage = gnssStore.lastLines.length === 0;
    }, FIRST_LINE_LIMIT_MS);
    signal.addEventListener('abort', () => clearTimeout(timer));
  }

  function goOnAfterOverrun(): void {
    dropUnfinishedLine();
    void genericLog('Buffer overrun', {
      level: 'DEBUG',
      code: LogMap.GPS_DATA_STOPPED_UNEXPECTEDLY,
      notifyUser: true,
      notifyOptions: { message: 'GNSS buffer overrun detected, reconnecting...' },
    });
  }

  /** Reads a connection until it ends. Reports an unexpected end, and then closes the connection and the file. */
  async function relayGnssData(link: ReceiverLink, signal: AbortSignal): Promise<void> {
    gnssStore.resetGnssData();
    dropUnfinishedLine();
    gnssStore.gnssStreaming = true;
    const reading = readLink(link, signal, { onBytes: parseGnssData, onOverrun: goOnAfterOverrun });
    closeLink = async () => {
      await reading.catch(() => {});
      await link.disconnect();
    };
    const failure = await reading.then(
      () => new Error('The receiver closed the connection'),
      (error: unknown) => error,
    );
    if (signal.aborted) return;
    void reportFailure(failure, {
      code: LogMap.GPS_DATA_STOPPED_UNEXPECTEDLY,
      message: 'GNSS data stopped unexpectedly',
      advice: gnssStore.saveToInstrument ? FORWARDING_LOSS_ADVICE : LOSS_ADVICE,
    });
    void closeGnssWriter(); // names the file: the user may not have noticed that the recording has ended
    await disconnect({ quiet: true });
  }

  /** Closes the connection or cancels a connection attempt, and completes the file. `quiet`: reports nothing. */
  async function disconnect({ quiet = false } = {}): Promise<void> {
    current?.abort();
    current = undefined;
    const saving = closeGnssWriter({ quiet });
    gnssStore.gnssRecordingToFile = false;
    gnssStore.saveToInstrument = false;
    gnssStore.gnssStreaming = false;
    gnssStore.gnssConnecting = false;
    gnssStore.gnssConnected = false;
    gnssStore.showNoGnssDataMessage = false;

    const closing = closeLink?.().catch((error: unknown) => {
      if (quiet) return;
      void reportFailure(error, {
        code: LogMap.DISCONNECT_FROM_GPS_FAILED,
        message: 'Error when disconnecting GNSS',
      });
    });
    closeLink = undefined;
    closed = Promise.all([closed, closing, saving]);
    await closed;
  }

  return { connect, disconnect, getPortList };
}
