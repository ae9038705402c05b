// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { nextTick, reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useFieldCalibrationStore } from '../../../app';
import SaveCalibrationDialog from './SaveCalibrationDialog.vue';

/**
 * Vitest moves vi.mock() above the imports, so the object that its factory uses has to be hoisted
 * too. The store sits inside a wrapper so that each case can replace it.
 */
const instrument = vi.hoisted(() => ({ store: {} as Record<string, unknown> }));
vi.mock('../../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  useInstrumentStore: () => instrument.store,
}));

// Saving is recommended only at 60 % coverage. At 20 %, or if only a part of the turn was seen, no
// button is marked, and after an estimation it is the one that discards.
it.each([
  { after: 'a full turn', coverage: 60, marked: 'Save calibration', told: 'Directions covered: 60 %' },
  { after: 'a short turn', coverage: 20, marked: undefined, told: 'not enough for a good result' },
  { after: 'a turn seen in part', coverage: 20, isPart: true, marked: undefined, told: 'Calibration ended' },
  { after: 'an estimation', isEstimation: true, marked: /^Discard/, told: 'has been calibrating' },
])('recommends the right choice after $after', async (given) => {
  instrument.store = reactive({
    id: {},
    isStreaming: false,
    isFieldCalibrating: false,
    inAhrsEstimationMode: true,
  });
  // The test and the dialog have to use the same Pinia, or the coverage set below would go to a
  // store that the dialog does not read.
  const pinia = createPinia();
  setActivePinia(pinia);
  const dialog = mountInApp(SaveCalibrationDialog, { plugins: [pinia] });
  Object.assign(instrument.store, { isStreaming: true, isFieldCalibrating: !given.isEstimation });
  // Lets watchers see the running measurement. If it began and ended in the same tick, they would
  // notice no change.
  await nextTick();
  Object.assign(instrument.store, { isStreaming: false, isFieldCalibrating: false });
  Object.assign(useFieldCalibrationStore(), {
    coverage: given.coverage ?? 0,
    hasSeenWholeTurn: !given.isPart,
  });
  await dialog.setProps({ showDialog: true });
  // Searches the whole document and not the mounted wrapper, because a dialog's content can be
  // rendered outside its component.
  const shown = document.querySelector('.save-calibration')!;
  const marked = shown.querySelector('.save-calibration__marked')?.textContent;
  if (given.marked) expect(marked).toMatch(given.marked);
  else expect(marked).toBeUndefined();
  expect(shown.textContent).toContain(given.told);
  expect(shown.textContent.includes('Directions covered')).toBe(!given.isPart && !given.isEstimation);
  // Removes the dialog from the document, where the next case would otherwise find it first.
  dialog.unmount();
});
