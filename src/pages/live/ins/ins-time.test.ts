// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick, ref, shallowRef } from 'vue';
import { useInstrumentStore, type Instrument } from '../../../device';
import { watchInsTime } from './ins-time';

const counters = shallowRef({ ins: { count: 0 } });
const isStreaming = ref(true);
const scope = effectScope();
const onTime = vi.fn();

beforeEach(async () => {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  const device = { connectionType: 'FILE', state: { isStreaming, connectionType: ref('FILE') } };
  const data = { getDataCounters: () => counters };
  await useInstrumentStore().setInstrument({ device, data, id: {}, config: {} } as unknown as Instrument);
  scope.run(() => watchInsTime(onTime));
});
afterEach(() => {
  scope.stop();
  vi.useRealTimers();
});

/** What is told at the next publication, which may come late. */
async function publishAfter(milliseconds: number, added = 0): Promise<unknown[] | undefined> {
  onTime.mockClear();
  vi.advanceTimersByTime(milliseconds);
  counters.value = { ins: { count: counters.value.ins.count + added } };
  await nextTick();
  return onTime.mock.lastCall;
}

it('tells how much time has passed, and that the navigation is silent, but not for a pause of the playback', async () => {
  expect(await publishAfter(100)).toBeUndefined();
  await publishAfter(100, 1);
  expect(await publishAfter(1500, 1)).toEqual([1.5, false]);
  expect(await publishAfter(1900)).toEqual([1.9, false]);
  expect(await publishAfter(200)).toEqual([0.2, true]);
  expect(await publishAfter(100, 1)).toEqual([0.1, false]);

  useInstrumentStore().isPaused = true;
  expect(await publishAfter(60_000)).toBeUndefined();
  useInstrumentStore().isPaused = false;
  expect(await publishAfter(100, 1)).toEqual([0.1, false]);

  isStreaming.value = false;
  expect(await publishAfter(60_000)).toBeUndefined();
  isStreaming.value = true;
  expect(await publishAfter(100, 1)).toEqual([60.1, false]);
});
