/*
 * Opens a link, hands it to the shared link state and then sets up the instrument, for a first
 * connection as well as for a repeated one. Each way runs inside `link.attempt`, whose signal
 * tells of a cancellation, and goes on only if `link.take` accepts the link. A successful
 * `connect` leaves its descriptor and choices in `previous`, from which `reconnect` works; playing
 * a file leaves that record untouched.
 */
import type { Ref } from 'vue';
import { genericInsight, genericLog, LogMap, sleep } from '../../core';
import type { ConnectionMedium, Device, FileDescriptor, PortType } from '../types';
import { instrumentServices } from './instrument-services';
import { createInstrumentSetUp } from './instrument-set-up';
import type { LinkState } from './link-state';
import { openNetworkLink, reopenNetworkLink } from './network-link';
import { createCloser, type InstrumentDescriptor, type OpenedLink } from './opened-link';
import type { usePersistentConnectionStore } from './persistent-connection-store';

const PAUSE_BEFORE_RECONNECT_MS = 1000;

interface Context {
  device: Device;
  link: LinkState;
  settings: ReturnType<typeof usePersistentConnectionStore>;
  isCommandLineOnly: Ref<boolean>;
  openSerialLink(signal: AbortSignal): Promise<OpenedLink | undefined>;
}

/** The connection that a reconnect opens again. */
interface PreviousLink {
  descriptor: InstrumentDescriptor;
  portType: PortType;
  isCommandLineOnly: boolean;
}

/** Connects to an instrument, reconnects to the previous instrument, or opens a file in place of an instrument. */
export function createConnecting({ device, link, settings, isCommandLineOnly, openSerialLink }: Context) {
  const setUpInstrument = createInstrumentSetUp({ device, link, settings, isCommandLineOnly });
  let previous: PreviousLink | undefined;

  async function connect(medium: ConnectionMedium, portType: PortType = 'command'): Promise<void> {
    if (medium !== 'serial' && medium !== 'network') throw new Error('Unknown connection type');
    // Stored before the attempt, so the choice is kept even if the connection fails.
    settings.connectionType = medium;
    await link.attempt('connecting', async (signal) => {
      if (signal.aborted) return; // canceled while waiting for a disconnect
      const opened = await (medium === 'serial'
        ? openSerialLink(signal)
        : openNetworkLink(settings, portType, signal));
      if (!opened) return;
      const { descriptor, usage } = opened;
      try {
        // If the link is not taken, `previous` still holds the last one that was.
        if (!(await link.take(descriptor, portType, signal))) return;
      } catch (error) {
        await opened.reportFailure(error);
        return;
      }
      genericInsight(usage.name, { ...usage.properties, isCommandLineOnly: isCommandLineOnly.value });
      // Set before the set-up, so that a reconnect is possible even if the set-up fails.
      previous = { descriptor, portType, isCommandLineOnly: isCommandLineOnly.value };
      await setUpInstrument(descriptor, signal);
    });
  }

  async function reopen({ type, commandConnection }: InstrumentDescriptor, signal: AbortSignal) {
    // The pause does not know the signal, so a cancellation shows only afterwards and is checked
    // before anything is opened.
    await sleep(PAUSE_BEFORE_RECONNECT_MS);
    if (signal.aborted) return undefined;
    return type === 'NETWORK' ? reopenNetworkLink(commandConnection, signal) : commandConnection.reconnect();
  }

  /** Waits for an instrument on the network until it responds again. A serial port is tried only once. */
  async function reconnect(): Promise<void> {
    if (link.connection.value?.type === 'FILE') {
      throw new Error('Reconnect for File connection is not supported');
    }
    if (!previous) throw new Error('No previous connection found');
    // Keeps the same link for the whole attempt, even if `previous` is replaced during a wait.
    const before = previous;
    await link.attempt('reconnecting', async (signal) => {
      const connection = await reopen(before.descriptor, signal);
      if (!connection) return;
      // The closer is made anew, because it has to close the connection that was just opened.
      const descriptor: InstrumentDescriptor = {
        ...before.descriptor,
        commandConnection: connection,
        disconnectAll: createCloser(connection),
      };
      // The store resets this choice when the connection ends, so it is restored before the set-up
      // reads it.
      isCommandLineOnly.value = before.isCommandLineOnly;
      if (!(await link.take(descriptor, before.portType, signal))) return;
      // The next reconnect has to start from the new connection.
      previous = { ...before, descriptor };
      await setUpInstrument(descriptor, signal, true);
      // The set-up can return without a connected device, and then there is no success to log.
      if (device.isConnected) await genericLog('Reconnected', { code: LogMap.INSTRUMENT_CONNECT_OK });
    });
  }

  /** Plays a file in place of an instrument. Returns the file's instrument object, or undefined after a failure. */
  async function setFileConnection(descriptor: FileDescriptor): Promise<object | undefined> {
    return link.attempt('connecting', async (signal) => {
      isCommandLineOnly.value = false; // the choice was only meant for an instrument
      try {
        if (!(await link.take(descriptor, 'command', signal))) return undefined;
        const instrument = instrumentServices().createInstrumentWithoutLogin(device);
        await instrumentServices().setInstrument(instrument);
        return instrument;
      } catch (error) {
        console.error('The file connection failed', error);
        return undefined;
      }
    });
  }

  return { connect, reconnect, setFileConnection };
}
