import { onBeforeUnmount, onMounted } from 'vue';
import { runningWork, useGnssStore } from '../../../app';
import { useConnectionStore } from '../../../device';
import { createAppCloser } from './app-closer';

/** The system's own ways to close the window don't end a connection unasked either, nor a file halfway. */
export function useSystemClose(): void {
  const connectionStore = useConnectionStore();
  const gnssStore = useGnssStore();
  const { closeApp } = createAppCloser();
  let isAsking = false;

  async function ask(): Promise<void> {
    if (isAsking) return;
    isAsking = true;
    await closeApp().finally(() => (isAsking = false));
  }

  function handleClose(event: BeforeUnloadEvent): void {
    if (!connectionStore.isConnected && !gnssStore.gnssRecordingToFile && !runningWork()) return;
    event.preventDefault(); // a browser's tab asks in its own words now
    if (globalThis.hostFacts?.canRefuseToClose) setTimeout(ask);
  }

  /** A reload by a slip of the hand would end the connection: its keys do nothing then. */
  function handleKey(event: KeyboardEvent): void {
    const isReload = event.code === 'F5' || ((event.ctrlKey || event.metaKey) && event.code === 'KeyR');
    if (isReload && (connectionStore.isConnected || gnssStore.gnssConnected || runningWork()))
      event.preventDefault();
  }

  onMounted(() => {
    addEventListener('beforeunload', handleClose);
    addEventListener('keydown', handleKey);
  });
  onBeforeUnmount(() => {
    removeEventListener('beforeunload', handleClose);
    removeEventListener('keydown', handleKey);
  });
}
