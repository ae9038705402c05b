import { watch } from 'vue';
import { useConnectionStore, useInstrumentStore } from '../../../device';
import { useSetupStore } from '../setup-store';

/**
 * Keeps the setup's forms in step with the instrument, whoever reads, sends or saves its settings. Called once at
 * start-up.
 */
export function followInstrument(): void {
  const store = useSetupStore();
  const instrumentStore = useInstrumentStore();

  // At once, before the cards exist: their rules would take the filling for a change.
  watch(
    () => {
      const { instrument, isStreaming } = instrumentStore;
      if (!instrument) return [];
      const { config, savedConfig, ip, settingsReads } = instrument;
      return [instrument, config, savedConfig, ip, settingsReads, isStreaming];
    },
    () => {
      if (instrumentStore.instrument) store.followSettings(instrumentStore.instrument);
    },
    { immediate: true, flush: 'sync' },
  );
  // Edits outlast a lost link, but not a link that the user closed: they would be sent with later ones, unseen.
  watch(
    () => useConnectionStore().isDisconnecting && instrumentStore.isInstrumentConnected,
    (isLeft) => {
      if (isLeft) store.dropEdits();
    },
    { flush: 'sync' },
  );
}
