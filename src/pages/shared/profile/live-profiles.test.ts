// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick, ref } from 'vue';
import { buildCurrentProfile, withWrongDataChecksum } from '../../../../tests/instrument/records';
import { useInstrumentStore, type Instrument } from '../../../device';
import { createDataStoreManager } from '../../../device/live/data-store-manager';
import { RecordRingBuffer } from '../../../device/live/record-ring-buffer';
import { recordFromBytes } from '../../../device/live/talvane-records';
import { useLiveProfiles } from './live-profiles';

/**
 * The tests give each profile time as an offset from this moment, so a negative offset stands for
 * a clock that was set back.
 */
const START = Date.UTC(2025, 5, 2, 12);
const className = 'CurrentProfileData';
/**
 * The tests share one store and one buffer, so beforeEach has to reset them. The interval of 50 is
 * the time by which receive() moves the fake clock.
 */
const dataStore = createDataStoreManager([new RecordRingBuffer(className, 100)], 50);
/**
 * Holds the watchers of the opened views. Stopping it ends those views, as unmounting a component
 * would.
 */
let scope = effectScope();

const isStreaming = ref(true);
const connectionType = ref('NETWORK');
// The fake timers come first, so that a timer started by dataStore.start() runs on the fake clock.
// The Pinia has to be active before useInstrumentStore() is called.
beforeEach(async () => {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  isStreaming.value = true;
  const device = { connectionType: 'FILE', state: { isStreaming, connectionType } };
  const instrument = { device, dataNew: dataStore, replacement: ref(), id: {}, config: {} };
  await useInstrumentStore().setInstrument(instrument as unknown as Instrument);
  dataStore.reset();
  dataStore.start();
});
afterEach(() => {
  scope.stop();
  // A stopped scope no longer runs functions, so the next test needs a new one.
  scope = effectScope();
  dataStore.stop();
  vi.useRealTimers();
});

/**
 * The scope is active whenever a test calls this, so run() returns the function's result and the
 * assertion holds.
 */
const open = () => scope.run(() => useLiveProfiles(dataStore, className, 'current profile'))!;
/** @param time in milliseconds after START */
const profileAt = (time: number, cellSize = 1) => buildCurrentProfile({ time: START + time, cellSize });
/**
 * Only puts the records into the store. The clock stands still, so a test can act before they are
 * delivered.
 */
const add = (...records: Uint8Array[]) =>
  records.forEach((bytes) => dataStore.addData(recordFromBytes(className, bytes)));

/**
 * Waits for nextTick after the delivery, because Vue runs the watchers in a later microtask.
 */
async function receive(...records: Uint8Array[]): Promise<void> {
  add(...records);
  vi.advanceTimersByTime(50);
  await nextTick();
}

/**
 * Gives undefined as long as there is no dashboard, and `live: undefined` if the dashboard has
 * only past profiles.
 */
function timesOf({ value }: ReturnType<typeof open>) {
  return value && { past: value.past.map(({ ts }) => ts - START), live: value.live && value.live.ts - START };
}

it('adds the profiles of a pause before the first live profile', async () => {
  const profiles = open();
  await receive(profileAt(1000));
  expect(timesOf(profiles)).toEqual({ past: [], live: 1000 });
  dataStore.togglePause();
  // The profile at 1075 has a wrong data checksum. The sampler leaves it out, so the past holds
  // only 1050 and 1100.
  add(profileAt(1050), withWrongDataChecksum(profileAt(1075)), profileAt(1100));
  dataStore.togglePause();
  await receive(profileAt(1150));
  expect(timesOf(profiles)).toEqual({ past: [1050, 1100], live: 1150 });
});

it('opens with the kept profiles, and shows no profile twice', async () => {
  open();
  await receive(profileAt(1000));
  // This profile is in the buffer but not delivered yet. The second view takes it from there when
  // it opens, and the delivery that follows must not add it again.
  add(profileAt(2000));
  const profiles = open();
  expect(timesOf(profiles)).toEqual({ past: [1000, 2000], live: undefined });
  await receive(profileAt(3000));
  expect(timesOf(profiles)).toEqual({ past: [], live: 3000 });
});

it('keeps the past when the view is opened again after a while', async () => {
  open();
  await receive(profileAt(1000));
  scope.stop();
  scope = effectScope();
  // No view is open while these two arrive, so the new view can get them only from the store. The
  // gap of 58 seconds between them must not start a new dashboard.
  await receive(profileAt(2000), profileAt(60_000));
  const profiles = open();
  const { history } = profiles.value!;
  expect(timesOf(profiles)).toEqual({ past: [1000, 2000, 60_000], live: undefined });
  await receive(profileAt(61_000));
  expect([timesOf(profiles), profiles.value!.history]).toEqual([{ past: [], live: 61_000 }, history]);
});

// In the second case, 1500 still belongs to the old time line. The clock then jumps back to
// -60,000, so only the two profiles after the jump remain.
it.each([
  ['the cells change', [profileAt(2000, 2), profileAt(3000, 2)], [2000, 3000]],
  ['the clock is set', [profileAt(1500), profileAt(-60_000), profileAt(-59_000)], [-60_000, -59_000]],
])('creates a new dashboard without the earlier profiles when %s', async (_, records, [past, live]) => {
  const profiles = open();
  await receive(profileAt(0), profileAt(1000));
  const { history } = profiles.value!;
  await receive(...records);
  expect(timesOf(profiles)).toEqual({ past: [past], live });
  expect(profiles.value!.history).toBeGreaterThan(history);
  // The case with two records is the one with changed cells, so its next profile needs cell size 2
  // as well. The number then stays at `history + 1`: only the change itself creates a dashboard,
  // not the profiles after it.
  await receive(profileAt(live + 1000, records.length === 2 ? 2 : 1));
  expect(profiles.value!.history).toBe(history + 1);
});

it.each([
  ['ends with the measurement', 'NETWORK', undefined],
  ['keeps the last picture of a played file', 'FILE', { past: [], live: 2000 }],
])('%s', async (_, type, shown) => {
  connectionType.value = type;
  const profiles = open();
  await receive(profileAt(1000));
  // The measurement ends before the profile at 2000 arrives. A network connection then shows
  // nothing, while a file still shows this last profile.
  isStreaming.value = false;
  await receive(profileAt(2000));
  expect(timesOf(profiles)).toEqual(shown);
});
