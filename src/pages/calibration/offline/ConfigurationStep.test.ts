// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { nextTick, reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useAppStore, useCalibrationStore } from '../../../app';
import ConfigurationStep from './ConfigurationStep.vue';

/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory reads has to be created
 * by `vi.hoisted`. Tests replace the member `store` and keep the holder.
 */
const instrument = vi.hoisted(() => ({ store: {} as Record<string, unknown> }));
vi.mock('../../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // Reads the holder at each call, so a component gets the store that the test assigned before
  // mounting it.
  useInstrumentStore: () => instrument.store,
}));

it('deselects a source of initial values that is no longer available, even if it disappeared earlier', async () => {
  instrument.store = reactive({ isInstrumentConnected: true, id: {} });
  const pinia = createPinia();
  setActivePinia(pinia);
  const appStore = useAppStore();
  const store = useCalibrationStore();
  // 'User input' counts as available only with the advanced display, so this must be set before
  // the source is chosen and the step is mounted.
  appStore.showAdvanced = true;
  store.sourceFieldcalParams = 'User input';
  const step = mountInApp(ConfigurationStep, { plugins: [pinia] });
  expect(store.sourceFieldcalParams).toBe('User input');
  appStore.showAdvanced = false;
  // Watchers run after the current code, so the store has its new source only after this tick.
  await nextTick();
  expect(store.sourceFieldcalParams).toBe('Nominal');

  store.sourceFieldcalParams = 'Instrument';
  step.unmount();
  instrument.store.isInstrumentConnected = false;
  mountInApp(ConfigurationStep, { plugins: [pinia] });
  expect(store.sourceFieldcalParams).toBe('Nominal');
});
