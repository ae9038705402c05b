import { watch } from 'vue';
import { useConnectionStore, useInstrumentStore } from '../../../device';
import { useSetupStore } from '../setup-store';
import { reportUnusedEdits } from '../unsent-edits';

/**
 * Updates the setup's forms whenever any code reads, sends or saves settings of the instrument. Called once at
 * start-up.
 */
export function followInstrument(): void {
  const store = useSetupStore();
  const instrumentStore = useInstrumentStore();

  // Immediately, before the cards exist: their rules would treat filling the forms as a change by the user.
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
  // Another program can start it, too.
  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      if (isStreaming && store.hasUnsentEdits()) reportUnusedEdits();
    },
  );
  // Edits are kept after a lost connection, but not after a disconnect by the user: they could be sent later, unnoticed.
  watch(
    () => useConnectionStore().isDisconnecting && instrumentStore.isInstrumentConnected,
    (isLeft) => {
      if (isLeft) store.leaveInstrument();
    },
    { flush: 'sync' },
  );
  // The new instrument may be a different one, by a choice of the user or because the serial cable was moved. If it is
  // measuring, it can't be read yet, so it doesn't fill the forms.
  watch(
    () => useConnectionStore().isConnecting || instrumentStore.instrument?.replacement.value !== undefined,
    (canBeOther) => {
      if (canBeOther) store.isFilled = false;
    },
    { flush: 'sync' },
  );
}
