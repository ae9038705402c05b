/*
 * Checks the values that `LiveData` offers to screens: records are gathered as they arrive and
 * published together every 100 ms. The tests add frames by class name and advance a fake clock to
 * reach the next publication. The mode, the first report of damage and the sign that data is
 * arriving follow a frame at once, while values and streaming flags wait for the publication. Each
 * test starts with a new instance that has been reset.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watch } from 'vue';
import {
  buildAhrs,
  buildCurrentProfile,
  buildFieldCalibration,
  buildImu,
  buildIns,
  buildSpectrum,
  buildText,
  frameRecord,
  withWrongDataChecksum,
} from '../../../tests/instrument/records';
import * as core from '../../core';
import { LiveData } from './live-data';

const PUBLISH_MS = 100;
const builders = {
  ImuData: buildImu,
  InsDataV2: buildIns,
  AhrsDataV1: () => buildAhrs({ version: 1 }),
  FieldCalibrationData: buildFieldCalibration,
  SpectrumDataV3: buildSpectrum,
  CurrentProfileData: buildCurrentProfile,
  StringData: () => buildText('tag'),
  Unknown: buildImu,
};
let live: LiveData;
let mode: string;
let hasLink: boolean;

/**
 * The class id is taken from the frame itself. For `Unknown`, the bytes are thus a well-formed IMU
 * record, and only the name is unfamiliar.
 */
const add = (className: keyof typeof builders, data: Uint8Array = builders[className]()) =>
  live.addData({ className, classId: data[2], data });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(core, 'genericLog').mockResolvedValue();
  // Both callbacks use the variables of the tests: `mode` keeps the mode told last, and a test can
  // end the connection later by changing `hasLink`.
  live = new LiveData(
    (told) => (mode = told),
    () => hasLink,
  );
  hasLink = true;
  live.reset();
});

afterEach(() => {
  live.dispose();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('values change at most ten times a second, no matter how many records arrive', () => {
  const ins = live.getScaledIns();
  const runs = vi.fn();
  watch(ins, runs, { flush: 'sync' });
  expect(ins.value).toMatchObject({ depth: 0, isParsedData: false });
  expect(live.getScaledInsRaw().value).toBeUndefined();

  for (let depth = 1; depth <= 3; depth++) add('InsDataV2', buildIns({ depth }));
  expect(ins.value.depth).toBe(0);
  vi.advanceTimersByTime(PUBLISH_MS);
  // The 2 stands for all samples of the interval, 1, 2 and 3, rather than for the last one.
  // Together they count as one packet.
  expect(ins.value).toMatchObject({ depth: 2, isParsedData: true });
  expect([...live.getScaledInsRaw().value!.depth]).toEqual([1, 2, 3]);
  vi.advanceTimersByTime(10 * PUBLISH_MS);
  expect(runs).toHaveBeenCalledTimes(1);
  expect(live.getState().packetRead.value).toBe(1);
});

test('samples that arrive during a pause are dropped', () => {
  live.pause();
  add('InsDataV2', buildIns({ depth: 10 }));
  vi.advanceTimersByTime(PUBLISH_MS);
  expect(live.ins.value.depth).toBe(0);
  expect(live.togglePause()).toBe(false);
  add('InsDataV2', buildIns({ depth: 20 }));
  vi.advanceTimersByTime(PUBLISH_MS);
  // Exactly 20 shows that the sample of 10 had no part in the value. `DataStoreManager`, in
  // contrast, keeps the records of a pause.
  expect(live.ins.value.depth).toBe(20);
});

test('field-calibration records do not count as packets', () => {
  add('FieldCalibrationData');
  vi.advanceTimersByTime(PUBLISH_MS);
  expect(live.getScaledFieldCalibration().value.isParsedData).toBe(true);
  expect(live.getState().packetRead.value).toBe(0);
});

// The mode depends on the classes since the reset, not just on the newest record. Text changes
// nothing, but after one unknown record a further spectrum doesn't bring the spectrum mode back.
test.each<[(keyof typeof builders)[], mode: string, arrived: string[]]>([
  [['StringData', 'SpectrumDataV3', 'StringData'], 'spectrum', []],
  [['SpectrumDataV3', 'CurrentProfileData', 'StringData'], 'noiseTest', ['isStreamingCurrentProfile']],
  [['SpectrumDataV3', 'Unknown', 'SpectrumDataV3'], 'standard', []],
  [['InsDataV2'], 'standard', ['isStreamingNav']],
  [['AhrsDataV1', 'FieldCalibrationData'], 'fieldCalibration', []],
  [['AhrsDataV1', 'FieldCalibrationData', 'InsDataV2'], 'standard', ['isStreamingNav']],
])('%s mean the mode %s and set the flags %s', (classNames, expected, arrived) => {
  classNames.forEach((className) => add(className));
  const flags = ['isStreamingNav', 'isStreamingCurrentProfile', 'isStreamingAdcp'] as const;
  const raised = () => flags.filter((flag) => live[flag].value);
  expect([mode, raised()]).toEqual([expected, []]); // their values have not been published yet
  vi.advanceTimersByTime(PUBLISH_MS);
  expect(raised()).toEqual(arrived);
  live.reset();
  expect(raised()).toEqual([]);
});

test('a record with a wrong checksum is reported and dropped', () => {
  add('InsDataV2', withWrongDataChecksum(buildIns({ depth: 5 })));
  vi.advanceTimersByTime(PUBLISH_MS);
  expect(live.ins.value.isParsedData).toBe(false);
  expect(live.isStreamingNav.value).toBe(false);
  // The part from the comma on is a detail for the log, so the notice goes without it.
  expect(core.genericLog).toHaveBeenCalledExactlyOnceWith(
    'Checksum failed for INS data, header OK data: INVALID',
    expect.objectContaining({
      code: core.LogMap.CHECKSUM_FAILED,
      notifyOptions: { color: 'warning', message: 'Checksum failed for INS data' },
    }),
  );
});

test('the first damaged record is reported immediately, and further ones as one count every 5 minutes', () => {
  const minutes = 60_000;
  // Removes the calls it returns, so that each check sees only the reports since the previous one.
  const told = () =>
    vi
      .mocked(core.genericLog)
      .mock.calls.splice(0)
      .map(([text]) => text);
  const damaged = withWrongDataChecksum(buildIns());
  for (let n = 0; n < 100; n++) add('InsDataV2', damaged);
  add('CurrentProfileData', withWrongDataChecksum(buildCurrentProfile()));
  expect(told()).toEqual(['Checksum failed for INS data, header OK data: INVALID']);
  // Of the 100 INS records, the first was reported at once, which leaves 99. This report begins
  // another quiet period. Nothing is damaged during that one, so its end is silent, and the next
  // damaged record is again reported immediately.
  vi.advanceTimersByTime(5 * minutes);
  expect(told()).toEqual(['Checksum failed for INS data (99), current profile data (1) in 5 minutes']);
  vi.advanceTimersByTime(5 * minutes);
  expect(told()).toEqual([]);
  add('InsDataV2', damaged);
  expect(told()).toHaveLength(1);
});

test('the count of damaged records is logged, but not shown, after the connection has ended', () => {
  for (let n = 0; n < 3; n++) add('InsDataV2', withWrongDataChecksum(buildIns()));
  // Whether to notify the user is asked when a report is made, not when the records arrive. The
  // two uncounted records are therefore only logged.
  hasLink = false;
  vi.advanceTimersByTime(5 * 60_000);
  const reports = vi.mocked(core.genericLog).mock.calls.map(([text, options]) => [text, options?.notifyUser]);
  expect(reports).toEqual([
    ['Checksum failed for INS data, header OK data: INVALID', true],
    ['Checksum failed for INS data (2) in 5 minutes', false],
  ]);
});

test('data counts as arriving until a second after the last frame', () => {
  const { isReceiving } = live.getState();
  for (let i = 0; i < 3; i++) {
    add('ImuData');
    vi.advanceTimersByTime(900);
    expect(isReceiving.value).toBe(true);
  }
  // The last frame is now 900 + 200 = 1100 ms old.
  vi.advanceTimersByTime(2 * PUBLISH_MS);
  expect(isReceiving.value).toBe(false);
  // A frame of an unknown class is a sign of life too, and it counts without waiting for a
  // publication.
  add('Unknown');
  expect(isReceiving.value).toBe(true);
});

test('a new measurement starts without values, except for the last INS values', () => {
  add('ImuData');
  add('InsDataV2');
  vi.advanceTimersByTime(PUBLISH_MS);
  live.reset();
  expect(live.imu.value.isParsedData).toBe(false);
  expect(live.getScaledImuRaw().value).toBeUndefined();
  expect(live.ins.value.isParsedData).toBe(true);
});

test('a record that is shorter than its layout throws an error', () => {
  const { length } = buildImu();
  // The record loses its last four data bytes and is framed again. The new frame has to be intact,
  // because a record with a wrong checksum would be dropped before its values are read.
  expect(() => add('ImuData', frameRecord(130, buildImu().slice(10, length - 4)))).toThrow(RangeError);
});
