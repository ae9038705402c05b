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
  await useInstrumentStore().setInstrument({
    device,
    data,
    replacement: ref(),
    id: {},
    config: {},
  } as unknown as Instrument);
  // Both the Pinia instance and the instrument must be set before this, because watchInsTime reads
  // them at once. The scope owns the watcher, so that scope.stop() can end it without a component.
  scope.run(() => watchInsTime(onTime));
});
afterEach(() => {
  scope.stop();
  vi.useRealTimers();
});

/** Returns the arguments of the next call, which may be late. */
async function publishAfter(milliseconds: number, added = 0): Promise<unknown> {
  onTime.mockClear();
  vi.advanceTimersByTime(milliseconds);
  // A shallowRef triggers only when its value is replaced, so even an unchanged count needs a new
  // object to reach the watcher.
  counters.value = { ins: { count: counters.value.ins.count + added } };
  await nextTick();
  return onTime.mock.lastCall?.[0];
}

it('reports the passed time and missing navigation data, but not during a pause of the playback', async () => {
  expect(await publishAfter(100)).toBeUndefined();
  await publishAfter(100, 1);
  expect(await publishAfter(1500, 1)).toEqual({ passedSeconds: 1.5, isNew: true, isSilent: false });
  expect(await publishAfter(1900)).toEqual({ passedSeconds: 1.9, isNew: false, isSilent: false });
  // The silence adds up over calls without new records: 1.9 s is still within the limit of 2 s,
  // and 1.9 + 0.2 = 2.1 s is over it.
  expect(await publishAfter(200)).toEqual({ passedSeconds: 0.2, isNew: false, isSilent: true });
  expect(await publishAfter(100, 1)).toEqual({ passedSeconds: 0.1, isNew: true, isSilent: false });

  useInstrumentStore().isPaused = true;
  expect(await publishAfter(60_000)).toBeUndefined();
  useInstrumentStore().isPaused = false;
  // The stopwatch is also read during the pause, so its 60 s are dropped.
  expect(await publishAfter(100, 1)).toEqual({ passedSeconds: 0.1, isNew: true, isSilent: false });

  isStreaming.value = false;
  expect(await publishAfter(60_000)).toBeUndefined();
  isStreaming.value = true;
  // Without streaming, the watcher returns before it reads the stopwatch, so the next call gets 60
  // + 0.1 s.
  expect(await publishAfter(100, 1)).toEqual({ passedSeconds: 60.1, isNew: true, isSilent: false });
});
