// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { nextTick, reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useCalibrationStore } from '../../../app';
import { calibrationStatusTexts, StatusFlag, type CalibrationOutData } from '../../../calibration';
import SaveDialog from './SaveDialog.vue';

/**
 * The factory below is moved above the imports and can only use what `vi.hoisted` has created
 * before it.
 */
const instrument = vi.hoisted(() => ({ store: {} as Record<string, unknown> }));
vi.mock('../../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  useInstrumentStore: () => instrument.store,
}));

it('saves to the instrument only while it is not measuring, and shows the reason', async () => {
  // The store is reactive, so that the later changes of its members reach the dialog that is
  // already mounted.
  instrument.store = reactive({ hasLiveInstrument: true, isStreaming: true, id: {} });
  const pinia = createPinia();
  setActivePinia(pinia);
  const store = useCalibrationStore();
  // Builds one number per status text: 1 at the index of the uncertain flag and 0 at the others.
  const status = calibrationStatusTexts.map((_, flag) => (flag === StatusFlag.uncertain ? 1 : 0));
  const info = ['The magnetic field changed during the rotation.'];
  // Zero hard iron and the identity matrix stand for a calibration that changes nothing. The cast
  // is needed because only some members of the output are given.
  store.outData = { hi: [0, 0, 0], si: [[1, 0, 0], [0, 1, 0], [0, 0, 1]], status, info } as unknown as CalibrationOutData; // prettier-ignore
  const dialog = mountInApp(SaveDialog, { plugins: [pinia] });
  await dialog.find('button').trigger('click');
  await nextTick();
  // Searches the whole document, because the content of a dialog can be rendered outside the
  // element of the mounted component.
  const button = [...document.querySelectorAll('button')].find(
    ({ textContent }) => textContent === 'Save to instrument',
  )!;
  expect(document.querySelector('.save-dialog .text-warning')?.textContent).toContain(info[0]);
  const hint = 'Stop the instrument to save the calibration to it.';
  // Both facts are compared in one array, so a failure shows whether the button, the hint or both
  // are wrong.
  expect([button.disabled, document.body.textContent.includes(hint)]).toEqual([true, true]);
  instrument.store.isStreaming = false;
  await nextTick();
  expect([button.disabled, document.body.textContent.includes(hint)]).toEqual([false, false]);

  // Streaming is true again, but now without a live instrument, so the hint must not come back.
  Object.assign(instrument.store, { isStreaming: true, hasLiveInstrument: false }); // a played file accepts no commands
  await nextTick();
  // `button` still refers to the old element, so `isConnected` tells whether it was taken out of
  // the document, not just disabled.
  expect([button.isConnected, document.body.textContent.includes(hint)]).toEqual([false, false]);
});
