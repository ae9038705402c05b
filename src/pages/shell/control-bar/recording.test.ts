/*
 * Tests useRecording outside a component, with stubbed file pickers and a plain object as the
 * instrument store. One test covers two quick presses first, and then a recorder that throws.
 */
import { expect, it, vi } from 'vitest';
import { stubFilePickers } from '../../../../tests/file-pickers';
import type { AppLogger } from '../../../core';
import { publishLogger } from '../../../core/log/log';
import { useRecording } from './recording';

const store = vi.hoisted(() => ({
  isRecording: false,
  id: { serialNumberString6: '300000' },
  instrument: { startRecorder: vi.fn() },
}));

// There is no component instance here, and Vue's own onBeforeUnmount would warn about that.
vi.mock('vue', async (importOriginal) => ({ ...(await importOriginal<object>()), onBeforeUnmount() {} }));
vi.mock('../../../device', () => ({ useInstrumentStore: () => store }));

it('asks for one file at a time, and removes a file to which it cannot record', async () => {
  // Months count from 0, so this is 31 January, 09:05:00, which gives 20270131T090500 in the file
  // name.
  vi.setSystemTime(new Date(2027, 0, 31, 9, 5));
  const { disk, showSaveFilePicker } = stubFilePickers();
  const genericError = vi.fn(async () => {});
  publishLogger({ genericError, genericInsight() {} } as Partial<AppLogger> as AppLogger);

  const { toggleRecording } = useRecording();
  await Promise.all([toggleRecording(), toggleRecording()]);
  expect(showSaveFilePicker).toHaveBeenCalledOnce();
  expect([...disk.keys()]).toEqual(['Untitled_300000_20270131T090500.talvane']);

  store.instrument.startRecorder.mockImplementationOnce(() => {
    throw new Error('Not connected to instrument');
  });
  // The clock stands still, so this start suggests the same name again, and discarding that file
  // leaves the disk empty.
  await toggleRecording();
  expect(disk.size).toBe(0);
  expect(genericError).toHaveBeenCalledOnce();
});
