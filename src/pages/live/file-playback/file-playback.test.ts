// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import FilePlayback from './FilePlayback.vue';

const { losses, loadHex, endLink, answer } = vi.hoisted(() => ({
  losses: ['A file is being downloaded.'],
  loadHex: vi.fn(),
  endLink: vi.fn(),
  answer: vi.fn<() => Promise<boolean>>(),
}));
vi.mock('vue-router', async (original) => ({ ...(await original<object>()), useRouter: () => ({}) }));
vi.mock('../../shared/confirm', () => ({ confirm: answer }));
vi.mock('../../../app', () => ({ workLostOnDisconnect: () => losses, endLink }));
vi.mock('../../../device', () => ({
  useConnectionStore: () => ({ isConnected: true }),
  createDataFilePlayer: () => ({ loadHex, runDefaultHex: vi.fn() }),
}));

it('interrupts work that needs the instrument only if the user agrees', async () => {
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
  expect(endLink).toHaveBeenCalledTimes(1); // otherwise, the download would report a failure
  losses.length = 0;
  expect([await choose(), answer.mock.calls.length]).toEqual([1, 2]);
});
