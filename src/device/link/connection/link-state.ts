import { computed, ref, shallowRef } from 'vue';
import { setTelemetryInstrumentId } from '../../../core';
import type { ConnectionDescriptor, Device, PortType } from '../../types';

/** A connect ends when its instrument has been read. A reconnect waits for its link first, and then sets it up. */
type LinkWork = 'connecting' | 'reconnecting' | 'settingUp' | 'disconnecting';

/** What is being done about the link, or how it stands while nothing is. */
type LinkPhase = LinkWork | 'none' | 'open' | 'lost';

/** The application's link, and the one work on it that counts: whatever begins takes the place of what runs. */
export function createLinkState(device: Device) {
  const connection = shallowRef<ConnectionDescriptor | null>(null);
  const portType = ref<PortType | null>(null);
  /** The link has another device at its other end, not an instrument. */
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

    /** Runs a connect or reconnect. Its signal fires when something else begins. */
    async attempt<T>(
      kind: 'connecting' | 'reconnecting',
      run: (signal: AbortSignal) => Promise<T>,
    ): Promise<T> {
      attempt?.abort();
      const own = new AbortController();
      attempt = own;
      work.value = kind;
      try {
        await closing; // or its end would take the new link for the old one
        return await run(own.signal);
      } finally {
        if (attempt === own) {
          attempt = undefined;
          work.value = null;
        }
      }
    },

    /** Gives up whatever connect runs, and closes the link. A second call joins the first. */
    close(run: () => Promise<void>): Promise<void> {
      attempt?.abort();
      attempt = undefined;
      work.value = 'disconnecting';
      closing ??= run().finally(() => {
        closing = undefined;
        if (work.value === 'disconnecting') work.value = null; // a connect may wait already
      });
      return closing;
    },

    /** Hands a new link to the device. False when the attempt was given up meanwhile: the link is closed again then. */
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
