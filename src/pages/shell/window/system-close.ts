import { onBeforeUnmount, onMounted } from 'vue';
import { blocksClosing, useGnssStore } from '../../../app';
import { createAppCloser, consumeCloseApproval } from './app-closer';

/** The system's own ways to close the window don't end work unasked either, nor a file halfway. */
export function useSystemClose(): void {
  const gnssStore = useGnssStore();
  const { closeApp } = createAppCloser();
  let isAsking = false;

  async function ask(): Promise<void> {
    if (isAsking) return;
    isAsking = true;
    await closeApp().finally(() => (isAsking = false));
  }

  function handleClose(event: BeforeUnloadEvent): void {
    if (consumeCloseApproval() || !blocksClosing()) return;
    event.preventDefault(); // a browser's tab asks in its own words now
    if (globalThis.hostFacts?.canRefuseToClose) setTimeout(ask);
  }

  /** A reload by a slip of the hand would end a connection, or work: its keys do nothing then. */
  function handleKey(event: KeyboardEvent): void {
    const isReload = event.code === 'F5' || ((event.ctrlKey || event.metaKey) && event.code === 'KeyR');
    if (isReload && (blocksClosing() || gnssStore.gnssConnected)) event.preventDefault();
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
