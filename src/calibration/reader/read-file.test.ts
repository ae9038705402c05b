/*
 * Records are built in memory, joined in a `Blob` and read by `readCalibrationFile`, so the
 * expectations cover everything from cutting the bytes to the collected samples. `magnetometer`
 * and `part` put recognizable values into the records, which show afterwards what was kept. The
 * last test needs no records: it hands sample arrays straight to `overviewOf` and counts the
 * buffers that `buffersOf` finds.
 */
import { expect, test, vi } from 'vitest';
import * as build from '../../../tests/instrument/records';
import { overviewOf } from './overview';
import { buffersOf, readCalibrationFile } from './read-file';
import type { CalibrationSamples } from './collector';

/**
 * Months count from 0 in `Date.UTC`, so 5 is June.
 */
const time = Date.UTC(2024, 5, 12, 9, 30);
const config = 'ID,STR="Talvane1000",SN=300000\r\nGETMAGCAL,HX=0.1\r\nOK';

/**
 * `at` is in milliseconds after `time`. Only `x` differs between samples, so it serves as their
 * label.
 */
const magnetometer = (at: number, x: number, status = {}) =>
  build.buildMagnetometer({ time: time + at, magnetometer: { x, y: 0.25, z: -0.5 }, status });

/**
 * `record[1]` is the offset of the data and `record[2]` the id. The first data byte is the version
 * by which `readRecords` chooses a record class. `slice` copies, so the given record stays as it
 * is.
 */
function ofVersion(version: number, record: Uint8Array): Uint8Array {
  const data = record.slice(record[1]);
  data[0] = version;
  return build.frameRecord(record[2], data);
}

const read = (...parts: Uint8Array[]) => readCalibrationFile(new Blob(parts as Uint8Array<ArrayBuffer>[]));

test('reads samples, attitude and configuration with their times, and nothing else', async () => {
  const { samples } = await read(
    build.buildText('$PTEXT,something else'),
    build.buildText(config),
    magnetometer(0, 0.5),
    build.buildImu(),
    build.buildAhrs({ time: time + 20, roll: 1.5, pitch: -2.5, heading: 350 }),
    magnetometer(40.25, 0.75, { isCompensatedForHardIron: true }),
  );
  // Times change from milliseconds to seconds: 40.25 ms becomes 0.04025 s. The `SN=` in the
  // configuration does not count as the serial number, which stays undefined without a suitable
  // attitude record.
  expect(samples).toEqual({
    magTime: new Float64Array([time / 1000, time / 1000 + 0.04025]),
    magX: new Float32Array([0.5, 0.75]),
    magY: new Float32Array([0.25, 0.25]),
    magZ: new Float32Array([-0.5, -0.5]),
    ahrsTime: new Float64Array([time / 1000 + 0.02]),
    roll: new Float32Array([1.5]),
    pitch: new Float32Array([-2.5]),
    heading: new Float32Array([350]),
    hasAhrsData: true,
    hasInsData: false,
    attitudeKind: 'AHRS',
    compensatedCount: 1,
    otherClockCount: 0,
    stringConfig: config,
    serialNumber: undefined,
  });
});

test('takes the serial number from the attitude records, but not from a damaged one', async () => {
  // 300,001 occurs three times, against a single 300,101 and two zeros.
  const numbers = [300_001, 300_001, 300_101, 300_001, 0, 0];
  const { samples } = await read(...numbers.map((serialNumber) => build.buildIns({ serialNumber })));
  expect(samples.serialNumber).toBe(300_001);
});

test('takes the attitude from the kind of record that came first, in a version that can be read', async () => {
  const { samples } = await read(
    ofVersion(3, build.buildAhrs({ roll: 11 })),
    build.buildIns({ roll: 12 }),
    build.buildAhrs({ roll: 13 }),
    build.buildIns({ roll: 14 }),
  );
  // The first AHRS record has an unreadable version, so INS decides. The later AHRS record, with
  // 13, adds no roll values.
  expect([...samples.roll]).toEqual([12, 14]);
  expect([samples.hasAhrsData, samples.hasInsData, samples.attitudeKind]).toEqual([true, true, 'INS']);
});

// `change` is the jump of the clock in milliseconds, `left` the number of samples that are
// expected to be left out.
test.each([
  ['set back', -3600_000, 3],
  ['set for the first time', 1000 - time, 3],
  ['synchronized with another clock', -5000, 0],
  ['not set, but the recording has a gap', 86_400_000, 0],
])('uses the longest part in which the clock was not set: it was %s', async (_what, change, left) => {
  // Each step adds a magnetometer and an attitude record with the same time and value, 10 ms
  // apart. `magnetometer` adds `time` itself, so it is subtracted here.
  const part = (start: number, count: number, x: number) =>
    Array.from({ length: count }, (_, at) => [
      magnetometer(start - time + 10 * at, x, { isCompensatedForHardIron: true }),
      build.buildAhrs({ time: start + 10 * at, roll: x }),
    ]).flat();
  const later = time + 100;
  // A clock that is set for the first time starts one second after the beginning of 1970 and jumps
  // to `time`. In the other cases, the second part begins `change` after `later`.
  const [first, second] = change === 1000 - time ? [1000, time] : [later, later + change];
  // The long part comes last, then first, so its position can't decide. It has 5 samples with the
  // value 2, the short one 3 with the value 1.
  for (const parts of [
    [...part(first, 3, 1), ...part(second, 5, 2)],
    [...part(first, 5, 2), ...part(second, 3, 1)],
  ]) {
    const { samples } = await read(...parts);
    // Each sample is marked as compensated, so this count also shows that left out samples aren't
    // counted: 8 - 3 = 5.
    expect([samples.otherClockCount, samples.compensatedCount]).toEqual([left, 8 - left]);
    expect(samples.magX).toHaveLength(8 - left);
    if (left > 0) expect(new Set(samples.magX)).toEqual(new Set([2]));
    // The attitude must be cut to the same part as the magnetic field.
    expect(samples.roll).toEqual(samples.magX);
  }
});

test('leaves out damaged samples, and finds all samples after them', async () => {
  const lost = magnetometer(0, 2).subarray(0, 20);
  const endless = magnetometer(0, 3).slice();
  endless[5] = 0xff; // according to the damaged header, the record has 65,000 bytes
  // The first of these four data bytes is read as the version; the rest is too little for a
  // sample.
  const tooShort = build.frameRecord(210, new Uint8Array([2, 36, 0, 0]));
  const { samples } = await read(
    magnetometer(0, 1),
    build.withWrongDataChecksum(magnetometer(0, 4)),
    build.withWrongDataChecksum(build.buildText(config)),
    lost,
    magnetometer(0, 5),
    endless,
    tooShort,
    magnetometer(0, 6),
  );
  // 4 has a wrong checksum, 2 is cut off and 3 has a wrong length. 5 and 6 directly follow damaged
  // records, and 6 lies within the bytes that `endless` claims for itself.
  expect([...samples.magX]).toEqual([1, 5, 6]);
  expect(samples.stringConfig.slice(0, 20)).toBe(config.slice(0, 20)); // a damaged configuration is better than none
});

test('reports its progress, and can be aborted', async () => {
  const file = new Blob(Array.from({ length: 40 }, () => new Uint8Array(100_000)));
  const onProgress = vi.fn();
  await readCalibrationFile(file, { onProgress });
  expect(onProgress.mock.lastCall).toEqual([1]);
  // The signal is checked after a chunk has been read, so the file must not be empty for this to
  // reject.
  const stopped = readCalibrationFile(file, { signal: AbortSignal.abort() });
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
});

test('the overview of a long recording contains the lowest and highest value of each section', () => {
  const count = 250_000;
  const axis = () => new Float32Array(count);
  const magX = axis();
  // The peak comes four samples before the dip, but the overview puts the lowest value of a
  // section first, hence `peak - 1` below.
  magX[123_456] = 7;
  magX[123_460] = -7;
  const magTime = new Float64Array(count).map((_, at) => at / 100);
  const samples = { magTime, magX, magY: axis(), magZ: axis() } as CalibrationSamples;
  const overview = overviewOf(samples);
  expect(overview.times.length).toBeLessThan(50_000);
  // The input is in seconds, the overview in milliseconds: the last sample, at 2,499.99 s, becomes
  // 2,499,990.
  expect([overview.times[0], overview.times.at(-1)]).toEqual([0, (count - 1) * 10]);
  const [x] = overview.values;
  expect(x).toHaveLength(overview.times.length);
  const peak = x.indexOf(7);
  expect(x.indexOf(-7)).toBe(peak - 1);
  expect(Math.abs(overview.times[peak] - 1_234_560)).toBeLessThan(1000);
  // Four columns of samples, the times of the overview and its three axes.
  expect(buffersOf({ samples, overview })).toHaveLength(8);
});
