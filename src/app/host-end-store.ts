import { defineStore } from 'pinia';
import { shallowRef, watch } from 'vue';
import { useConnectionStore } from '../device';

/** In a browser's tab the page outlives the program that gives it sockets and ports. */
export const useHostEndStore = defineStore('hostEndStore', () => {
  const connection = useConnectionStore();
  const hasEnded = shallowRef(false);
  /** The user is being told. */
  const isTold = shallowRef(false);

  globalThis.eventBridge?.on('host-ended', () => {
    hasEnded.value = isTold.value = true;
    const { isConnecting, isReconnecting, isConnected, activeConnection } = connection;
    const needsHost = isConnecting || isReconnecting || (isConnected && activeConnection?.type !== 'FILE');
    if (needsHost) void connection.disconnect(); // a reconnect would try for ever
  });
  watch(
    () => hasEnded.value && connection.reconnectRequired,
    (isAsked) => isAsked && connection.resetReconnectRequiredFlag(),
    { flush: 'sync' },
  );

  return { hasEnded, isTold };
});
