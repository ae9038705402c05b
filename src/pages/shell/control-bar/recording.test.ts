import { expect, it, vi } from 'vitest';
import { genericError } from '../../../core';
import { createFileToSave } from '../../shared/save-file';
import { useRecording } from './recording';

const store = vi.hoisted(() => ({
  isRecording: false,
  id: { serialNumberString6: '300000' },
  commandedInstrument: { startRecorder: vi.fn() },
}));

vi.mock('vue', () => ({ onBeforeUnmount: () => {} }));
vi.mock('../../../core', () => ({
  LogMap: {},
  genericError: vi.fn(async () => {}),
  genericInsight: vi.fn(),
}));
vi.mock('../../../device', () => ({ useInstrumentStore: () => store }));
vi.mock('../../shared/save-file', () => ({ createFileToSave: vi.fn(), isCancelled: () => false }));

it('asks for one file at a time, and lets go of one that it cannot record to', async () => {
  const file = { abort: vi.fn(async () => {}) };
  vi.mocked(createFileToSave).mockResolvedValue(file as unknown as FileSystemWritableFileStream);
  const { toggleRecording } = useRecording();
  await Promise.all([toggleRecording(), toggleRecording()]);
  expect(createFileToSave).toHaveBeenCalledOnce();

  store.commandedInstrument.startRecorder.mockImplementationOnce(() => {
    throw new Error('Not connected to instrument');
  });
  await toggleRecording();
  expect(file.abort).toHaveBeenCalledOnce();
  expect(genericError).toHaveBeenCalledOnce();
});
