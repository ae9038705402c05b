/*
 * Checks the way of records from the ring buffers to the subscribers: a record is added, waits for
 * the next tick and then appears in the refs. The tests run a real manager on a fake clock, so a
 * tick only happens when a test advances the time. Each test gets a new manager with two buffers
 * of four records, small enough for a test to overwrite old ones. Pauses, counts, the detection of
 * silence and unknown classes are covered too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watch } from 'vue';
import {
  buildAhrs,
  buildAltimeter,
  buildBottomTrack,
  buildImu,
  buildText,
  buildWaterTrack,
  withWrongDataChecksum,
} from '../../../tests/instrument/records';
import * as core from '../../core';
import { createDataStoreManager, type DataStoreManager } from './data-store-manager';
import { RecordRingBuffer } from './record-ring-buffer';
import { recordFromBytes, type TalvaneRecords } from './talvane-records';

const TICK_MS = 50;
let manager: DataStoreManager;

/** Adds a record whose depth and time are `n`. */
function add(n: number, { className = 'AhrsDataV2' as keyof TalvaneRecords, isValid = true } = {}): void {
  const bytes = className === 'StringData' ? buildText(`${n}`) : buildAhrs({ depth: n, time: n });
  const sent = isValid ? bytes : withWrongDataChecksum(bytes);
  manager.addData(recordFromBytes(className, sent));
}

const tick = () => vi.advanceTimersByTime(TICK_MS);

beforeEach(() => {
  // The fake clock must be in place before `start` sets the tick's interval, or
  // `advanceTimersByTime` would not move it.
  vi.useFakeTimers();
  vi.spyOn(core, 'genericLog').mockResolvedValue();
  manager = createDataStoreManager(
    [new RecordRingBuffer('AhrsDataV2', 4), new RecordRingBuffer('StringData', 4)],
    TICK_MS,
  );
  manager.start();
});

afterEach(() => {
  manager.stop();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('at each tick with new records, subscribers receive the newest record or the whole batch', () => {
  const newest = manager.instantSubscribe('AhrsDataV2');
  const { rawRef } = manager.rawSubscribe('AhrsDataV2');
  const seen: unknown[] = [];
  // With `sync`, the watcher runs within the tick that assigns the batch. The default flush waits
  // for a microtask, which can't run during this synchronous test.
  watch(rawRef, (batch) => seen.push(batch?.depth), { flush: 'sync' });

  [1, 2].forEach((n) => add(n));
  expect(newest.value).toBeNull();
  tick();
  expect(newest.value).toMatchObject({ depth: 2 });
  // Nothing has arrived since the last tick, so [1, 2] must not be delivered again; `seen` would
  // then hold three batches.
  tick();
  [3, 4, 5, 6, 7].forEach((n) => add(n)); // one more than the buffer's length
  // The last delivered index is 1, so the batch would begin at index 2 with record 3. Record 7 has
  // taken its place, and the batch begins with the oldest kept record, 4.
  tick();
  expect(seen).toEqual([
    [1, 2],
    [4, 5, 6, 7],
  ]);
});

test('records wait until there is a subscriber, who then receives the earlier ones too', () => {
  add(1);
  tick();
  // Without a subscriber, the tick leaves `atIndex` at -1, so `readRaw` returns undefined although
  // the buffer holds a record.
  expect(manager.readRaw('AhrsDataV2')).toBeUndefined();
  const { rawRef, pastData } = manager.rawSubscribe('AhrsDataV2', { includePast: -1 });
  // Past data ends at the last delivered record. The waiting one comes with the next tick, and so
  // isn't received twice.
  expect(pastData).toBeUndefined();
  tick();
  expect(rawRef.value).toMatchObject({ depth: [1] });
  [2, 3].forEach((n) => add(n));
  tick();

  expect(manager.readRaw('AhrsDataV2')).toMatchObject({ depth: [1, 2, 3] });
  // Index 2 was delivered last, so -1 reads from index 2 - 1 = 1. Below, `includePast: 0` starts
  // at index 2 and `includePast: 1` at index 1.
  expect(manager.readRaw('AhrsDataV2', -1)).toMatchObject({ depth: [2, 3] });
  expect(manager.rawSubscribe('AhrsDataV2', { includePast: 0 }).pastData).toMatchObject({ depth: [3] });
  expect(manager.rawSubscribe('AhrsDataV2', { includePast: 1 }).pastData).toMatchObject({ depth: [2, 3] });
});

test('after unsubscribing, even twice, a subscriber receives nothing', () => {
  const newest = manager.instantSubscribe('AhrsDataV2');
  manager.instantUnsubscribe('AhrsDataV2');
  manager.instantUnsubscribe('AhrsDataV2');
  add(1);
  tick();
  expect(newest.value).toBeNull();
  // The number of subscribers must have stopped at 0: from -1, this call would only raise it to 0,
  // and the tick would skip the waiting record. The earlier `newest` is filled too, because
  // subscribers of a class share one ref.
  manager.instantSubscribe('AhrsDataV2');
  tick();
  expect(newest.value).toMatchObject({ depth: 1 });
});

test('records that arrive during a pause are delivered together at the first tick after it', () => {
  const { rawRef } = manager.rawSubscribe('AhrsDataV2');
  expect(manager.togglePause()).toBe(true);
  [1, 2].forEach((n) => add(n));
  tick();
  expect(rawRef.value).toBeNull();
  expect(manager.togglePause()).toBe(false);
  tick();
  expect(rawRef.value).toMatchObject({ depth: [1, 2] });
});

test('a screen that is opened during a pause shows the data of the pause, not that of its last visit', () => {
  manager.rawSubscribe('AhrsDataV2');
  add(1);
  tick();
  manager.rawUnsubscribe('AhrsDataV2');
  [2, 3].forEach((n) => add(n));
  // Records 2 and 3 are undelivered here, as nobody is subscribed. The pause keeps [1, 2, 3] for
  // `readPast`, puts record 3 into both refs and marks index 2 as delivered.
  manager.togglePause();
  add(4);
  const { rawRef } = manager.rawSubscribe('AhrsDataV2');
  expect(rawRef.value).toMatchObject({ depth: [3] });
  expect(manager.instantSubscribe('AhrsDataV2').value).toMatchObject({ depth: 3 });
  expect(manager.readRaw('AhrsDataV2')).toMatchObject({ depth: [1, 2, 3, 4] });
  [5, 6, 7, 8].forEach((n) => add(n)); // these replace all earlier records
  expect(manager.readPast('AhrsDataV2')).toMatchObject({ depth: [1, 2, 3] });
  manager.togglePause();
  // Delivery continues after index 2, but record 4 has been overwritten by now, so the batch
  // begins with 5. Resuming has also dropped the held records, and `readPast` reads the buffer
  // again.
  tick();
  expect(rawRef.value).toMatchObject({ depth: [5, 6, 7, 8] });
  expect(manager.readPast('AhrsDataV2')).toMatchObject({ depth: [5, 6, 7, 8] });
});

test('records are counted by class; a bad checksum is logged', () => {
  const counts = manager.counterSubscribe();
  const runs = vi.fn();
  watch(counts, runs, { flush: 'sync' });
  add(1, { isValid: false });
  expect(manager.readRawCounts().get('AhrsDataV2')).toEqual({ count: 1, isPackageValid: false });
  add(2);
  tick();
  // This tick has no new record, but the watcher runs again: while the counts have a subscriber,
  // each tick assigns a new map.
  tick();
  expect(runs).toHaveBeenCalledTimes(2);
  expect([...counts.value]).toEqual([['AhrsDataV2', { count: 2, isPackageValid: true }]]);
  expect(core.genericLog).toHaveBeenCalledExactlyOnceWith(
    'Checksum failed for AhrsDataV2.',
    expect.objectContaining({ code: core.LogMap.CHECKSUM_FAILED, notifyUser: false }),
  );
  manager.reset();
  tick();
  expect(counts.value.size).toBe(0);
});

test.each([
  ['ImuData', buildImu(), buildImu({ status: { isValid: false } })],
  ['AltimeterData', buildAltimeter(), buildAltimeter({ altimeterDistance: null })],
  ['BottomTrackData', buildBottomTrack(), buildBottomTrack({ fomBeams: [0.1, null, 0.1] })],
  ['WaterTrackData', buildWaterTrack(), buildWaterTrack({ fomBeams: [0.1, 0.1, null] })],
] as const)('`isDataValid` of %s follows the status in the record', (className, valid, invalid) => {
  // This manager needs no `start`, because `readRawCounts` works out the counts when it is called.
  manager = createDataStoreManager([new RecordRingBuffer(className, 4)], TICK_MS);
  const told = [valid, invalid].map((bytes) => {
    manager.addData(recordFromBytes(className, bytes));
    return manager.readRawCounts().get(className)?.isDataValid;
  });
  expect(told).toEqual([true, false]);
});

test.each([
  ['', 0],
  [', even if the clock is set back', -3_600_000],
  [', even if the clock is set forward', 3_600_000],
])('a stream that stops after its first ten records counts as silent 5 s later%s', (_, step) => {
  for (let count = 0; count < 10; count++) {
    add(count);
    vi.advanceTimersByTime(100);
  }
  // The last record arrived at 900 ms, and the loop ended at 1000 ms. After 4800 ms more, the
  // silence has lasted 4900 ms, and after another 200 ms 5100 ms. The step changes `Date`, but not
  // `performance.now()`, which measures the silence.
  vi.setSystemTime(Date.now() + step);
  vi.advanceTimersByTime(4800);
  expect(manager.isReceivingData.value).toBe(true);
  vi.advanceTimersByTime(200);
  expect(manager.isReceivingData.value).toBe(false);
});

test('data counts as arriving until a pause is longer than those before, or until the manager is stopped', () => {
  add(0);
  vi.advanceTimersByTime(10_000);
  for (let time = 10_000; time < 40_000; time += 10_000) {
    add(time);
    vi.advanceTimersByTime(10_000);
    expect(manager.isReceivingData.value).toBe(true); // the instrument pings every ten seconds
  }
  // Fifty records at intervals of 50 ms replace the rhythm of ten seconds, so that five seconds of
  // silence are enough afterwards.
  for (let count = 0; count < 50; count++) {
    add(7);
    tick();
  }
  expect([manager.isReceivingData.value, manager.lastDataTimestamp.value]).toEqual([true, 7]);
  vi.advanceTimersByTime(5000);
  expect(manager.isReceivingData.value).toBe(false);
  add(8, { className: 'StringData' });
  tick();
  expect([manager.isReceivingData.value, manager.lastDataTimestamp.value]).toEqual([true, 0]);
  manager.stop();
  expect(manager.isReceivingData.value).toBe(false);
});

test('the time of the newest record is always current, but watchers run only once per tick', () => {
  const runs = vi.fn();
  watch(manager.lastDataTimestamp, runs, { flush: 'sync' });
  [1, 2, 3].forEach((n) => add(n));
  add(4_000_000, { isValid: false }); // the time of a damaged record is unknown
  expect(manager.lastDataTimestamp.value).toBe(3);
  expect(runs).not.toHaveBeenCalled();
  // The first tick tells observers about the change from 0 to 3. At the second, the value equals
  // the one already told.
  tick();
  tick();
  expect(runs).toHaveBeenCalledTimes(1);
});

test('a class without a buffer is refused', () => {
  const message = 'Does not have a store with this name AhrsDataV1';
  // The three calls share one lookup, which throws before a record is stored or a subscriber is
  // counted.
  expect(() => add(1, { className: 'AhrsDataV1' })).toThrow(message);
  expect(() => manager.instantSubscribe('AhrsDataV1')).toThrow(message);
  expect(() => manager.readRaw('AhrsDataV1')).toThrow(message);
});
