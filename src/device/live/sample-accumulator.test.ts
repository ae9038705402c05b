/*
 * Builds records from bytes, collects them in windows and checks the averages and series that are
 * calculated from these. Most tests pass a handmade window straight to `averageOfWindow`; the
 * later ones go through `SampleAccumulator`, which limits a window's length, hands it over on
 * reading and counts samples independently of that. The expected values fix the conventions that
 * readers of the averages rely on: units, NaN for missing values, and which fields are not
 * averaged.
 */
import { expect, test } from 'vitest';
import {
  buildAdcp,
  buildAhrs,
  buildAltimeter,
  buildBottomTrack,
  buildCurrentProfile,
  buildIns,
  buildSpectrum,
} from '../../../tests/instrument/records';
import { defaultBottomTrackData, defaultImuData, defaultInsData } from './default-records';
import {
  averageOfWindow,
  SampleAccumulator,
  seriesOfWindow,
  type DatedRecord,
  type SampleWindow,
} from './sample-accumulator';
import { recordFromBytes, type TalvaneRecords } from './talvane-records';

/**
 * The class name must match the builder that made the bytes, since the cast hides a mismatch from
 * the type checker.
 */
const windowOf = (className: keyof TalvaneRecords, ...records: Uint8Array[]): SampleWindow =>
  records.map((bytes) => recordFromBytes(className, bytes) as DatedRecord);

// A `fomFc1` or `fomIns` of 0 is expected as NaN rather than as a perfect 0. The same input
// pressure of 5 becomes 500,000 for ADCP data but stays 5 for INS data.
test('angles are converted to radians and pressures to Pa, except in INS data', () => {
  const ahrs = buildAhrs({ roll: 90, heading: 180, declination: 45, fomFc1: 0 });
  expect(averageOfWindow('ahrs', windowOf('AhrsDataV2', ahrs))).toMatchObject({
    roll: Math.PI / 2,
    heading: Math.PI,
    declination: Math.PI / 4,
    fomFc1: NaN,
  });
  const adcp = buildAdcp({ pitch: -90, heading: 90, pressure: 5 });
  expect(averageOfWindow('adcp', windowOf('AdcpData', adcp))).toMatchObject({
    pitch: -Math.PI / 2,
    heading: Math.PI / 2,
    pressure: 500_000,
  });
  const ins = buildIns({ heading: 180, pressure: 5, fomIns: 0 });
  expect(averageOfWindow('ins', windowOf('InsDataV2', ins))).toMatchObject({
    heading: 180,
    pressure: 5,
    fomIns: NaN,
    isParsedData: true,
  });
});

// Validity is judged per value, not per record: the bad record is left out of X, which stays 3,
// but still counts for Y. `bt` is the length of (3, 4, 0), thus 5, and becomes NaN once no valid X
// remains.
test('values that are invalid according to the status are left out', () => {
  const good = buildBottomTrack({ velocity: [3, 4, 0] });
  const bad = buildBottomTrack({ velocity: [null, 4, 0] });
  const average = averageOfWindow('bottomTrack', windowOf('BottomTrackData', good, bad));
  expect(average).toMatchObject({ velocityX: 3, velocityY: 4, bt: 5, status: { xVelocityValid: false } });
  expect(averageOfWindow('bottomTrack', windowOf('BottomTrackData', bad))).toMatchObject({
    velocityX: NaN,
    bt: NaN,
  });
  const altimeter = windowOf('AltimeterData', buildAltimeter({ altimeterDistance: null }));
  expect(averageOfWindow('altimeter', altimeter)).toMatchObject({
    altimeterDistance: NaN,
    altimeterQuality: 9000,
  });
});

// A plain mean of 359 and 1 would be 180, the opposite direction. The INS heading of 1 is simply
// that of the second sample, whereas the ADCP heading is averaged as an angle.
test('the mean of courses around north is north; an INS heading is the last sample', () => {
  const ins = [359, 1].map((degrees) => buildIns({ courseOverGround: degrees, heading: degrees }));
  const average = averageOfWindow('ins', windowOf('InsDataV2', ...ins));
  expect(average.courseOverGround).toBeCloseTo(0, 4);
  expect(average.heading).toBe(1);
  const adcp = [359, 1].map((heading) => buildAdcp({ heading }));
  expect(averageOfWindow('adcp', windowOf('AdcpData', ...adcp)).heading).toBeCloseTo(0, 6);
});

// For the depths 2, 9 and 4, the mean is 15 / 3 = 5. The latitudes have the same numbers, yet
// 'max' gives 4, the last one, instead of 9.
test('a window is aggregated with the given mode, except for positions', () => {
  const window = windowOf('InsDataV2', ...[2, 9, 4].map((depth) => buildIns({ depth, latitude: depth })));
  const depths = (['average', 'max', 'min', 'last'] as const).map(
    (mode) => averageOfWindow('ins', window, mode).depth,
  );
  expect(depths).toEqual([5, 9, 2, 4]);
  expect(averageOfWindow('ins', window, 'max').latitude).toBe(4);
});

// `numberOfCells` counts the cells of one beam, so 3 beams of 2 cells give 6 values, beam after
// beam. The -Infinity must pass through unchanged. In the series, velocities have one entry per
// record, here 1.
test('the cells of all beams are in one list', () => {
  const beams = [
    [0.1, 0.2],
    [0.3, -Infinity],
    [0.5, 0.6],
  ] as const;
  const window = windowOf('CurrentProfileData', buildCurrentProfile({ velocityData: beams }));
  const { numberOfCells, velocityData } = averageOfWindow('currentProfile', window);
  expect(numberOfCells).toBe(2);
  expect(Array.from(velocityData, (value) => Math.round(value * 10) / 10)).toEqual(beams.flat());
  expect(seriesOfWindow('currentProfile', window).velocityData).toHaveLength(1);
});

// The first record decides: the second one's frequencies are ignored even though they are
// complete.
test('if the first spectrum of a window has no frequencies, the average has none', () => {
  const without = buildSpectrum({ configuration: { hasSpectrumData: false } });
  const whole = buildSpectrum({ frequencyData: [[1], [2], [3]] });
  const late = averageOfWindow('spectrum', windowOf('SpectrumDataV3', without, whole));
  expect(late.frequencyBeam1).toHaveLength(0);
  const average = averageOfWindow('spectrum', windowOf('SpectrumDataV3', whole));
  expect(Array.from(average.frequencyBeam3)).toEqual([3]);
});

test('reading starts a new window, and new samples replace the last one of a full window', () => {
  const samples = new SampleAccumulator(3);
  const add = (n: number) => samples.add('ins', windowOf('InsDataV2', buildIns({ depth: n, time: n }))[0]);
  // The fourth sample takes the place of the third in a window of 3, which leaves 1, 2 and 4.
  [1, 2, 3, 4].forEach(add);
  const [[kind, window]] = samples.readData();
  expect(kind).toBe('ins');
  expect(samples.readData()).toEqual([]);
  // Added before the series is calculated, to show that a window that was handed out no longer
  // changes.
  add(5);
  const series = seriesOfWindow('ins', window);
  expect([...series.depth]).toEqual([1, 2, 4]);
  expect(series.timeStamp.map(Number)).toEqual([1, 2, 4]);

  // The count includes the sample that was replaced, and reading does not restart it.
  expect(samples.getDataCounters().ins).toEqual({ count: 5 });
  // Sample 5 has not been read yet, so the reset must discard it as well as the counts.
  samples.reset();
  expect(samples.readData()).toEqual([]);
  expect(samples.getDataCounters().ins).toEqual({ count: 0 });
});

// One invalid beam of three is enough to make the sample invalid. It is counted nevertheless, and
// the next valid sample turns the flag back.
test('the counters contain whether the newest sample is valid', () => {
  const samples = new SampleAccumulator(3);
  const bad = buildBottomTrack({ fomBeams: [0.1, null, 0.1] });
  const [first, second] = windowOf('BottomTrackData', bad, buildBottomTrack());
  samples.add('bottomTrack', first);
  expect(samples.getDataCounters().bottomTrack).toEqual({ count: 1, isValid: false });
  samples.add('bottomTrack', second);
  expect(samples.getDataCounters().bottomTrack).toEqual({ count: 2, isValid: true });
});

// Zeros here are placeholders, unlike the NaN of a missing measurement; `isParsedData` tells them
// from real values, for which it is true.
test('before the first sample, all values are 0 and `isParsedData` is false', () => {
  expect(defaultInsData).toMatchObject({
    mode: 'Unrecognized operation mode',
    heading: 0,
    isParsedData: false,
  });
  expect(defaultImuData.status).toMatchObject({ isValid: false, hasGyro1Failure: false });
  expect(defaultBottomTrackData).toMatchObject({ bt: 0, velocityBeam1: 0, isParsedData: false });
});
