import { defineStore, storeToRefs } from 'pinia';
import { Loading } from 'quasar';
import { computed, ref, shallowRef, triggerRef, watch } from 'vue';
import {
  genericError,
  genericInsight,
  genericLog,
  isErrorOfKind,
  isNotConnected,
  LogMap,
  reportFailure,
  setTelemetryInstrumentId,
  sleep,
} from '../../../core';
import { isOlderFirmware } from '../../instrument/firmware';
import type {
  ConnectionDescriptor,
  ConnectionMedium,
  CredentialsProvider,
  FileDescriptor,
  LoginCredentials,
  PortType,
} from '../../types';
import { createDevice } from '../device';
import { connectionClosed, notConnected } from '../errors';
import { renamedHost } from './host-names';
import { instrumentServices } from './instrument-services';
import { openNetworkLink, reopenNetworkLink } from './network-link';
import { adviceFor, closerOf, reportConnectFailure, type InstrumentDescriptor } from './opened-link';
import { usePersistentConnectionStore } from './persistent-connection-store';
import { createSerialPorts } from './serial-ports';

const PAUSE_BEFORE_RECONNECT_MS = 1000;
const OVERLAY_DELAY_MS = 400;
/** A reboot or an upgrade that drops the link opens it again: whoever runs it says so within this time. */
const LOSS_GRACE_MS = 500;

/** Opens and closes the link to the instrument, and owns the application's one device. */
export const useConnectionStore = defineStore('ConnectionStore', () => {
  const isDesktopShell = globalThis.hostFacts !== undefined;
  const device = createDevice();
  const settings = usePersistentConnectionStore();
  const { openSerialLink, selectPort, ...serial } = createSerialPorts(isDesktopShell);

  const activeConnection = shallowRef<ConnectionDescriptor | null>(null);
  const portType = ref<PortType | null>(null);
  /** What a reconnect opens again. */
  let prevConnection: InstrumentDescriptor | undefined;
  let prevPortType: PortType = 'command';
  let wasCommandLineOnly = false;
  let lastCredentials: LoginCredentials | undefined;

  /** Of the connect or reconnect that runs: each has its own. */
  const abortController = shallowRef<AbortController | null>(null);
  const isConnecting = ref(false);
  const isReconnecting = ref(false);
  const isDisconnecting = ref(false);
  const isCommandLineOnly = ref(false);

  const isConnected = computed(() => activeConnection.value !== null);
  watch(isConnected, (connected) => {
    if (!connected) isCommandLineOnly.value = false;
  });

  function endAttempt(): void {
    abortController.value?.abort();
    abortController.value = null;
    isConnecting.value = false;
    isReconnecting.value = false;
  }

  /** Runs a connect or reconnect. Its signal fires when another begins or the user gives up. */
  async function attempt<T>(
    flag: typeof isConnecting,
    work: (signal: AbortSignal) => Promise<T>,
  ): Promise<T> {
    endAttempt();
    const own = new AbortController();
    abortController.value = own;
    flag.value = true;
    try {
      await disconnecting; // or its end would take the new link for the old one
      return await work(own.signal);
    } finally {
      if (abortController.value === own) endAttempt();
    }
  }

  /** Hands a new link to the device. False when the user gave up meanwhile: the link is closed again then. */
  async function takeLink(
    descriptor: ConnectionDescriptor,
    type: PortType,
    signal: AbortSignal,
  ): Promise<boolean> {
    let isTaken = false;
    try {
      if (!signal.aborted) await device.setConnection(descriptor);
      isTaken = !signal.aborted;
    } finally {
      if (!isTaken) await descriptor.disconnectAll();
    }
    if (isTaken) {
      activeConnection.value = descriptor;
      portType.value = type;
    }
    return isTaken;
  }

  function forgetConnection(): void {
    activeConnection.value = null;
    portType.value = null;
    setTelemetryInstrumentId();
  }

  /** An instrument on the network answers an empty line with its prompt, if it wants a login first. */
  function startTerminal({ type }: InstrumentDescriptor): void {
    device.start();
    if (type === 'NETWORK') void device.executeStringCommand('\r\n').catch(() => {}); // a lost link is told by itself
  }

  async function createInstrument(credentialsProvider: CredentialsProvider): Promise<object> {
    const services = instrumentServices();
    if (portType.value === 'data') {
      device.start();
      device.state.mode.value = 'standard';
      return services.createInstrumentWithoutLogin(device);
    }
    const { instrument, credentials } = await services.createInstrument(device, credentialsProvider);
    lastCredentials = credentials;
    return instrument;
  }

  /** Sets up what stands at the other end of the link just taken. Reports its failures. */
  async function connectInstrument(
    connection: InstrumentDescriptor,
    credentialsProvider: CredentialsProvider,
    signal: AbortSignal,
  ): Promise<void> {
    prevConnection = connection;
    prevPortType = portType.value!;
    isReconnecting.value = false;
    const isTerminal = isCommandLineOnly.value;
    wasCommandLineOnly = isTerminal;
    try {
      if (isTerminal) startTerminal(connection);
      else await instrumentServices().setInstrument(await createInstrument(credentialsProvider));
      if (!device.isConnected) throw notConnected();
    } catch (error) {
      await giveUpConnection(connection, error, signal);
      return;
    }
    setTelemetryInstrumentId(instrumentServices().identity.serialNumberString6);
    await genericLog('Connected', {
      code: LogMap.INSTRUMENT_CONNECT_OK,
      notifyUser: true,
      notifyOptions: {
        message: isTerminal ? 'Instrument connected for command line only' : 'Instrument connected',
        topic: 'connection',
      },
    });
  }

  async function giveUpConnection(connection: ConnectionDescriptor, error: unknown, signal: AbortSignal) {
    if (!signal.aborted) {
      // A closed link has many symptoms; the user wants to hear the cause.
      const wasClosed =
        isNotConnected(error) || (!device.isConnected && isErrorOfKind(error, 'NotCompatibleError'));
      const reason = wasClosed ? connectionClosed() : error;
      await reportConnectFailure(
        reason,
        `Failed to connect instrument. ${reason}`,
        adviceFor(reason, connection.type),
      );
    }
    await connection.disconnectAll();
    if (activeConnection.value !== connection) return; // somebody else has taken over
    forgetConnection();
    await instrumentServices().setInstrument(null);
  }

  async function connect(medium: ConnectionMedium, type: PortType = 'command'): Promise<void> {
    if (medium !== 'serial' && medium !== 'network') throw new Error('Unknown connection type');
    settings.connectionType = medium;
    await attempt(isConnecting, async (signal) => {
      const link = await (medium === 'serial'
        ? openSerialLink(signal)
        : openNetworkLink(settings, type, signal));
      if (!link) return;
      try {
        if (!(await takeLink(link.descriptor, type, signal))) return;
      } catch (error) {
        await link.reportFailure(error);
        return;
      }
      genericInsight(link.usage.name, {
        ...link.usage.properties,
        isCommandLineOnly: isCommandLineOnly.value,
      });
      await connectInstrument(link.descriptor, settings.getCredentials, signal);
    });
  }

  let disconnecting: Promise<void> | undefined;
  /** Gives up whatever connect runs, and closes the link. A second call joins the first. */
  function disconnect(): Promise<void> {
    endAttempt();
    disconnecting ??= closeConnection().finally(() => {
      disconnecting = undefined;
    });
    return disconnecting;
  }

  async function closeConnection(): Promise<void> {
    isDisconnecting.value = true;
    const isFile = device.connectionType === 'FILE';
    const recordingEnd = device.isRecording ? '. The recording has ended with the connection' : '';
    try {
      await device.disconnect();
      await instrumentServices().setInstrument(null);
      await genericLog(isFile ? 'Unloaded file' : `Disconnected${recordingEnd}`, {
        level: 'INFO',
        code: LogMap.INSTRUMENT_DISCONNECT_OK,
        notifyUser: true,
      });
    } catch (error) {
      const message = isFile ? 'Failed to unload file' : 'Failed to disconnect from instrument';
      await reportFailure(error, { code: LogMap.INSTRUMENT_DISCONNECT_FAILED, message });
    } finally {
      forgetConnection();
      isDisconnecting.value = false;
    }
  }

  async function reconnect(): Promise<void> {
    if (activeConnection.value?.type === 'FILE') {
      throw new Error('Reconnect for File connection is not supported');
    }
    const previous = prevConnection;
    if (!previous) throw new Error('No previous connection found');
    await attempt(isReconnecting, async (signal) => {
      await sleep(PAUSE_BEFORE_RECONNECT_MS);
      if (signal.aborted) return;
      const connection =
        previous.type === 'NETWORK'
          ? await reopenNetworkLink(previous.commandConnection, signal)
          : await previous.commandConnection.reconnect();
      if (!connection) return;
      const descriptor: InstrumentDescriptor = {
        ...previous,
        commandConnection: connection,
        disconnectAll: closerOf(connection),
      };
      isCommandLineOnly.value = wasCommandLineOnly;
      if (!(await takeLink(descriptor, prevPortType, signal))) return;
      const login = lastCredentials;
      await connectInstrument(descriptor, login ? async () => login : settings.getCredentials, signal);
      if (device.isConnected) await genericLog('Reconnected', { code: LogMap.INSTRUMENT_CONNECT_OK });
    });
  }

  async function reconnectOverlay({ message = 'Reconnecting instrument. Hang on...' } = {}): Promise<void> {
    Loading.show({ delay: OVERLAY_DELAY_MS, message });
    try {
      await reconnect();
    } finally {
      Loading.hide();
    }
  }

  /** Plays a file in place of an instrument. Returns its instrument, or nothing when that failed. */
  async function setFileConnection(descriptor: FileDescriptor): Promise<object | undefined> {
    return attempt(isConnecting, async (signal) => {
      try {
        if (!(await takeLink(descriptor, 'command', signal))) return undefined;
        const instrument = instrumentServices().createInstrumentWithoutLogin(device);
        await instrumentServices().setInstrument(instrument);
        return instrument;
      } catch (error) {
        console.error('The file connection failed', error);
        return undefined;
      }
    });
  }

  async function getAndSelectPort(): Promise<void> {
    try {
      await selectPort();
    } catch (error) {
      if (isErrorOfKind(error, 'NotFoundError')) return; // the user closed the chooser
      await reportFailure(error, {
        code: LogMap.UART_SETUP_FAILED,
        message: 'Error when selecting serial port',
      });
      serial.serialPort.value = null;
      await disconnect();
    }
  }

  /** After an upgrade the instrument may call itself by another name on the network. */
  function updateHostName(fwString: string): void {
    const connection = activeConnection.value;
    if (connection?.type !== 'NETWORK') return;
    const { connectOptions } = connection;
    connectOptions.host = renamedHost(
      connectOptions.host,
      isOlderFirmware(fwString, '0.4.0'),
      instrumentServices().identity,
    );
    triggerRef(activeConnection);
  }

  /** The link is gone, and nobody is at work on it. */
  const isLost = computed(
    () =>
      isConnected.value &&
      !device.state.isConnected.value &&
      !abortController.value &&
      !isDisconnecting.value,
  );
  watch(
    isLost,
    (lost, _wasLost, onCleanup) => {
      if (!lost) return;
      const { isUpdatingFirmware } = instrumentServices(); // it ends with the link
      const timer = setTimeout(handleLoss, LOSS_GRACE_MS, isUpdatingFirmware);
      onCleanup(() => clearTimeout(timer));
    },
    { flush: 'sync' },
  );

  async function handleLoss(isExplained: boolean): Promise<void> {
    forgetConnection();
    void genericError('The connection to the instrument was lost', {
      code: LogMap.UNEXPECTED_DISCONNECT,
      notifyUser: isExplained,
      notifyOptions: { caption: 'Check the cable and the power, then connect again.' },
    });
    await instrumentServices().setInstrument(null);
    // The user is asked whether to connect again. A reboot or another connect may have begun meanwhile.
    if (!isExplained && !isConnected.value && !abortController.value)
      device.state.reconnectRequired.value = true;
  }

  return {
    ...storeToRefs(settings),
    ...serial,
    activeConnection,
    isConnecting,
    isDisconnecting,
    isReconnecting,
    isCommandLineOnly,
    isConnected,
    isDeviceConnected: isConnected,
    onNetwork: computed(() => activeConnection.value?.type === 'NETWORK'),
    isDataConnection: computed(() => portType.value === 'data'),
    device,
    reconnectRequired: computed(() => device.state.reconnectRequired.value),
    /** The link that was lost took a recording with it. */
    hasLostRecording: computed(() => !device.isConnected && device.state.endedRecording.value),
    isRecordingSaved: device.state.isRecordingSaved,
    connectionOptions: computed(() => ({
      type: device.state.connectionType.value ?? undefined,
      ...(activeConnection.value?.type === 'NETWORK' && { options: activeConnection.value.connectOptions }),
    })),
    connect,
    disconnect,
    /** The same as `disconnect`, which gives up a running connect too. */
    abortConnect: disconnect,
    reconnect,
    reconnectOverlay,
    setFileConnection,
    getConnection: () => activeConnection.value,
    getAndSelectPort,
    updateHostName,
    resetReconnectRequiredFlag() {
      device.state.reconnectRequired.value = false;
    },
  };
});
