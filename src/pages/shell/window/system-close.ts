import { onBeforeUnmount, onMounted } from 'vue';
import { blocksClosing, useGnssStore } from '../../../app';
import { createAppCloser, consumeCloseApproval } from './app-closer';

/** Closing the window by the system's own means must not stop work or cut off a file without a question either. */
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
    event.preventDefault(); // a browser tab now asks with a text of its own
    if (globalThis.hostFacts?.canRefuseToClose) setTimeout(ask);
  }

  /** Disables the keys for a reload while an accidental reload would end a connection or stop work. */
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
