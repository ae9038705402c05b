// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import FilePlayback from './FilePlayback.vue';

const { connection, loadHex, answer } = vi.hoisted(() => ({
  connection: { isConnected: true, device: { isRecording: true } },
  loadHex: vi.fn(),
  answer: vi.fn<() => Promise<boolean>>(),
}));
vi.mock('vue-router', async (original) => ({ ...(await original<object>()), useRouter: () => ({}) }));
vi.mock('../../shared/confirm', () => ({ confirm: answer }));
vi.mock('../../../device', () => ({
  useConnectionStore: () => connection,
  createDataFilePlayer: () => ({ loadHex, runDefaultHex: vi.fn() }),
}));

it('stops a running recording only if the user agrees', async () => {
  const page = mountInApp(FilePlayback);
  const choose = async () => {
    loadHex.mockClear();
    await page.findAll('button')[0].trigger('click');
    await new Promise(setImmediate);
    return loadHex.mock.calls.length;
  };
  answer.mockResolvedValueOnce(false);
  expect(await choose()).toBe(0);
  answer.mockResolvedValueOnce(true);
  expect(await choose()).toBe(1);
  connection.device.isRecording = false;
  expect([await choose(), answer.mock.calls.length]).toEqual([1, 2]);
});
