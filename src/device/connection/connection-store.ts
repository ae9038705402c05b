import { defineStore, storeToRefs } from 'pinia';
import { Loading } from 'quasar';
import { computed, ref, triggerRef, watch } from 'vue';
import { compareVersions, isErrorOfKind, LogMap, reportFailure } from '../../core';
import { createDevice } from '../device';
import { createConnecting } from './connecting';
import { closeConnection } from './disconnecting';
import { renamedHost } from './host-names';
import { instrumentServices } from './instrument-services';
import { createLinkLoss } from './link-loss';
import { createLinkState } from './link-state';
import { usePersistentConnectionStore } from './persistent-connection-store';
import { createSerialPorts } from './serial-ports';

const OVERLAY_DELAY_MS = 400;

/** The connection to the instrument, and the application's only `Device`. */
export const useConnectionStore = defineStore('ConnectionStore', () => {
  const device = createDevice();
  const link = createLinkState(device);
  const { connection: activeConnection, phase } = link;
  const settings = usePersistentConnectionStore();
  const { openSerialLink, selectPort, ...serial } = createSerialPorts(globalThis.hostFacts !== undefined);

  const isConnected = computed(() => activeConnection.value !== null);
  const isCommandLineOnly = ref(false);
  watch(isConnected, (connected) => {
    if (!connected) isCommandLineOnly.value = false;
  });

  // Saved from the beginning of transparent mode, because a reload or the end of the application ends the connection too.
  watch(device.state.isTransparent, (isTransparent) => {
    if (isTransparent || device.isConnected) settings.wasTransparent = isTransparent;
  });

  const connecting = createConnecting({ device, link, settings, isCommandLineOnly, openSerialLink });
  const disconnect = () => link.close(() => closeConnection(device, link));

  async function reconnectOverlay({ message = 'Reconnecting instrument. Hang on...' } = {}): Promise<void> {
    Loading.show({ delay: OVERLAY_DELAY_MS, message });
    try {
      await connecting.reconnect();
    } finally {
      Loading.hide();
    }
  }

  async function getAndSelectPort(): Promise<void> {
    try {
      await selectPort();
    } catch (error) {
      if (isErrorOfKind(error, 'NotFoundError')) return; // the user closed the port selection
      await reportFailure(error, {
        code: LogMap.UART_SETUP_FAILED,
        message: 'Error when selecting serial port',
      });
      serial.serialPort.value = null;
      await disconnect();
    }
  }

  /** Called after a firmware upgrade, which can change the instrument's host name. */
  function updateHostName(fwString: string): void {
    const connection = activeConnection.value;
    if (connection?.type !== 'NETWORK') return;
    const { connectOptions } = connection;
    const [release] = fwString.split('-');
    const isOld = compareVersions(release, '0.4.0') < 0;
    connectOptions.host = renamedHost(connectOptions.host, isOld, instrumentServices().identity);
    triggerRef(activeConnection);
  }

  return {
    ...storeToRefs(settings),
    ...serial,
    device,
    activeConnection,
    isConnecting: computed(() => phase.value === 'connecting'),
    isReconnecting: computed(() => phase.value === 'reconnecting'),
    isDisconnecting: computed(() => phase.value === 'disconnecting'),
    /** The connection is open, the login is complete, and the instrument has been read. */
    isReady: computed(() => phase.value === 'open'),
    isCommandLineOnly,
    isConnected,
    isDeviceConnected: isConnected,
    onNetwork: computed(() => activeConnection.value?.type === 'NETWORK'),
    /** The serial line delivers data that no instrument sends. The user can only disconnect. */
    isForeignDevice: computed(() => link.isForeign.value),
    isDataConnection: computed(() => link.portType.value === 'data'),
    connectionOptions: computed(() => ({
      type: device.state.connectionType.value ?? undefined,
      ...(activeConnection.value?.type === 'NETWORK' && { options: activeConnection.value.connectOptions }),
    })),
    ...connecting,
    reconnectOverlay,
    disconnect,
    /** The same as `disconnect`, which also cancels a connection attempt. */
    abortConnect: disconnect,
    ...createLinkLoss(device, link),
    /** Not used yet. */
    getConnection: () => activeConnection.value,
    getAndSelectPort,
    updateHostName,
  };
});
