import { defineStore, storeToRefs } from 'pinia';
import { Loading } from 'quasar';
import { computed, ref, triggerRef, watch } from 'vue';
import { isErrorOfKind, LogMap, reportFailure } from '../../../core';
import { isOlderFirmware } from '../../instrument/firmware';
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

/** The link to the instrument, and the application's one device. */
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

  return {
    ...storeToRefs(settings),
    ...serial,
    device,
    activeConnection,
    isConnecting: computed(() => phase.value === 'connecting'),
    isReconnecting: computed(() => phase.value === 'reconnecting'),
    isDisconnecting: computed(() => phase.value === 'disconnecting'),
    /** The link stands, and whoever opened it has logged in and read the instrument. */
    isReady: computed(() => phase.value === 'open'),
    isCommandLineOnly,
    isConnected,
    isDeviceConnected: isConnected,
    onNetwork: computed(() => activeConnection.value?.type === 'NETWORK'),
    /** The serial line delivers what no instrument sends. There is nothing to do but to disconnect. */
    isForeignDevice: computed(() => link.isForeign.value),
    isDataConnection: computed(() => link.portType.value === 'data'),
    connectionOptions: computed(() => ({
      type: device.state.connectionType.value ?? undefined,
      ...(activeConnection.value?.type === 'NETWORK' && { options: activeConnection.value.connectOptions }),
    })),
    ...connecting,
    reconnectOverlay,
    disconnect,
    /** The same as `disconnect`, which gives up a running connect too. */
    abortConnect: disconnect,
    ...createLinkLoss(device, link),
    /** Nothing uses it yet. */
    getConnection: () => activeConnection.value,
    getAndSelectPort,
    updateHostName,
  };
});
