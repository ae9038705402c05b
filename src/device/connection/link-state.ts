import { computed, ref, shallowRef } from 'vue';
import { setTelemetryInstrumentId } from '../../core';
import type { ConnectionDescriptor, Device, PortType } from '../types';

/** "connecting" lasts until the instrument has been read. A reconnect is "reconnecting" until the link is open. */
type LinkWork = 'connecting' | 'reconnecting' | 'settingUp' | 'disconnecting';

/** The running work on the link or, if there is none, the state of the link. */
type LinkPhase = LinkWork | 'none' | 'open' | 'lost';

/** The state of the application's only link. New work on the link cancels the work that is running. */
export function createLinkState(device: Device) {
  const connection = shallowRef<ConnectionDescriptor | null>(null);
  const portType = ref<PortType | null>(null);
  /** The device at the other end is not an instrument. */
  const isForeign = ref(false);
  const work = ref<LinkWork | null>(null);
  const phase = computed<LinkPhase>(() => {
    if (work.value) return work.value;
    if (!connection.value) return 'none';
    return device.state.isConnected.value ? 'open' : 'lost';
  });

  let attempt: AbortController | undefined;
  let closing: Promise<void> | undefined;

  return {
    connection,
    portType,
    isForeign,
    phase,

    /** Runs a connection attempt or a reconnect. Its signal fires when other work starts. */
    async attempt<T>(
      kind: 'connecting' | 'reconnecting',
      run: (signal: AbortSignal) => Promise<T>,
    ): Promise<T> {
      attempt?.abort();
      const controller = new AbortController();
      attempt = controller;
      work.value = kind;
      try {
        await closing; // otherwise, its last step would close the new link
        return await run(controller.signal);
      } finally {
        if (attempt === controller) {
          attempt = undefined;
          work.value = null;
        }
      }
    },

    /** Cancels a connection attempt, and closes the link. A second call waits for the first. */
    close(run: () => Promise<void>): Promise<void> {
      attempt?.abort();
      attempt = undefined;
      work.value = 'disconnecting';
      closing ??= run().finally(() => {
        closing = undefined;
        if (work.value === 'disconnecting') work.value = null; // a new connection attempt may already be waiting
      });
      return closing;
    },

    /** Passes a new link to the device. Returns false if the attempt was canceled: the link is then closed again. */
    async take(descriptor: ConnectionDescriptor, type: PortType, signal: AbortSignal): Promise<boolean> {
      let isTaken = false;
      try {
        if (!signal.aborted) await device.setConnection(descriptor);
        isTaken = !signal.aborted;
      } finally {
        if (!isTaken) await descriptor.disconnectAll();
      }
      if (isTaken) {
        connection.value = descriptor;
        portType.value = type;
        isForeign.value = false;
        if (work.value === 'reconnecting') work.value = 'settingUp';
      }
      return isTaken;
    },

    forget(): void {
      connection.value = null;
      portType.value = null;
      isForeign.value = false;
      setTelemetryInstrumentId();
    },
  };
}

export type LinkState = ReturnType<typeof createLinkState>;
