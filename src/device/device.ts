import { computed, markRaw, shallowRef, type Raw } from 'vue';
import { genericLog, LogMap, withTimeout } from '../core';
import { Activity } from './activity/activity';
import type { Device } from './types';
import { createDeviceCommands } from './link/device-commands';
import {
  closeLink,
  openLink,
  requireInstrumentLink,
  requireLink,
  startReaders,
  statsOf,
  type DeviceLink,
} from './link/device-link';
import { createDeviceState } from './link/device-state';
import { createDeviceStreaming } from './device-streaming';

/** Maximum time to wait for a port to close. */
const CLOSE_LIMIT_MS = 10_000;

/** The application's access to an instrument over any kind of link. */
export function createDevice(): Raw<Device> {
  const state = createDeviceState();
  const current = shallowRef<DeviceLink | null>(null);
  const events = new EventTarget();
  let closing: Promise<unknown> = Promise.resolve();
  let linkCount = 0;

  const activity = new Activity(state, current);
  const commands = createDeviceCommands(state, current);
  const { endRecording, ...streaming } = createDeviceStreaming(
    state,
    current,
    activity,
    commands.executeStringCommandWaitAck,
  );

  /** Does nothing if the link is no longer the current one: a late event must not close the next link. */
  function close(link: DeviceLink, isLost: boolean): void {
    if (link !== current.value) return;
    // This must be first, while the state still shows which data belongs to the file.
    state.endedRecording.value = state.isRecording.value;
    const recorded = endRecording(isLost);
    streaming.endDataParser();
    current.value = null;
    activity.forget();
    state.isConnected.value = false;
    state.connectionType.value = null;
    const closed = withTimeout(CLOSE_LIMIT_MS, closeLink(link)).catch((error: unknown) =>
      console.error('Closing the link failed', error),
    );
    closing = Promise.all([recorded, closed]);
  }

  async function disconnect(): Promise<true> {
    if (current.value) close(current.value, false);
    await closing;
    return true;
  }

  const instrumentLink = () => requireInstrumentLink(current, 'Not connected to instrument');

  return markRaw<Device>({
    state,
    activity,
    get isConnected() {
      return state.isConnected.value;
    },
    get connectionType() {
      return state.connectionType.value;
    },
    get isRecording() {
      return state.isRecording.value;
    },
    get isStreaming() {
      return state.isStreaming.value;
    },
    get linkCount() {
      return linkCount;
    },
    connectionStats: computed(() => statsOf(current.value)),

    async setConnection(descriptor) {
      void genericLog(`New ${descriptor.type} connection added by user`, {
        level: 'INFO',
        code: LogMap.DEVICE_CONNECTION_ADDED,
        notifyOptions: { message: 'New connection added by user' },
      });
      do {
        await disconnect();
      } while (current.value); // another call may have opened a link in the meantime
      const link = openLink(descriptor, () => close(link, true), activity);
      current.value = link;
      linkCount += 1;
      state.isConnected.value = true;
      state.connectionType.value = descriptor.type;
    },
    start: () => startReaders(requireLink(current, 'Device is not connected')),
    disconnect,

    ...commands,
    ...streaming,

    getMainReadStream: () => instrumentLink().mainReader.getCopyReader(),
    getLoggedReadStream: () => instrumentLink().mainReader.getLoggedReader(),
    getMainWriter() {
      const { write, acquireLock, releaseLock } = instrumentLink().mainWriter;
      return { write: (bytes, lockId) => write(bytes, lockId), acquireLock, releaseLock };
    },
    getEchoWriter: () => instrumentLink().mainWriter.getEchoWriter(),

    addEventListener: events.addEventListener.bind(events),
    removeEventListener: events.removeEventListener.bind(events),
  });
}
