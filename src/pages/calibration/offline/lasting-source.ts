/*
 * Watches the advanced display and the instrument's connection, and replaces the selected source
 * in the calibration store when a change of either takes that source away.
 */
import { watch } from 'vue';
import { useAppStore, useCalibrationStore } from '../../../app';
import { useInstrumentStore } from '../../../device';

/** Leaves a source of initial values that is not offered any more. */
export function useLastingSource(): void {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();
  const store = useCalibrationStore();
  watch([() => appStore.showAdvanced, () => instrumentStore.isInstrumentConnected], () => {
    const source = store.sourceFieldcalParams;
    const isGone =
      (source === 'User input' && !appStore.showAdvanced) ||
      (source === 'Instrument' && !instrumentStore.isInstrumentConnected);
    // With a configuration from a file, a lost 'Instrument' becomes 'From file', otherwise
    // 'Nominal'. Other sources stay untouched.
    if (isGone) store.sourceFieldcalParams = store.hasStringConfig ? 'From file' : 'Nominal';
  });
}
