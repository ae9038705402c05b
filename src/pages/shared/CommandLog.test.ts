// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { mountInApp } from '../../../tests/ui/mount';
import { useCommandLineStore } from '../../app';
import CommandLog from './CommandLog.vue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('follows the log, including a continued line and a cleared log', async () => {
  setActivePinia(createPinia());
  const store = useCommandLineStore();
  const log = mountInApp(CommandLog);
  const shown = () => log.findAll('.command-log__line').map((line) => line.element.textContent?.trim());
  const update = () => vi.advanceTimersByTimeAsync(700);

  store.addLines('GETALL\r\n', 'OUTPUT');
  store.addLines('12,', 'INPUT');
  expect(shown()).toEqual(['Not connected']);
  await update();
  expect(shown()).toEqual(['Not connected', 'GETALL', '12,']);

  store.addLines('34\r\n', 'INPUT');
  await update();
  expect(shown()).toEqual(['Not connected', 'GETALL', '12,34']);

  store.clearHistory();
  await update();
  expect(shown()).toEqual([]);
  log.unmount();
});
