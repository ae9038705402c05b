/*
 * Checks quantities of current profiles, their value ranges and the names of velocity components,
 * using profiles whose values are easy to predict. Tests of reactive code create their objects in
 * an effect scope, add profiles or change refs, and read the results back. Vue runs the watchers
 * later, so a test that moves a line or changes a limit awaits nextTick before it reads.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { effectScope, nextTick, ref } from 'vue';
import { createCurrentProfileQuantity } from './create-current-profile-quantity';
import { axisLabelsForCoordinateSystem } from './labels';
import { currentProfileDashboardDefaults, type CurrentProfileSample } from './types';
import { createCurrentProfileRanges } from './value-ranges';

/**
 * Owns the watchers and computed values, as there is no component to stop them. A stopped scope
 * can't run again, so each test gets a new one.
 */
let scope = effectScope();
afterEach(() => {
  scope.stop();
  scope = effectScope();
});
const create = (options?: Parameters<typeof createCurrentProfileQuantity>[0]) =>
  scope.run(() => createCurrentProfileQuantity(options))!;

const range = Array.from({ length: 20 }, (_, cell) => 0.5 + cell * 0.5);
/** Every value is the number of its cell plus the time in seconds. */
function profile(ts: number, cells = range): CurrentProfileSample {
  // At 1000 ms, cell 10 holds 11, so a result shows both the cell and the profile it came from.
  const values = cells.map((_, cell) => cell + ts / 1000);
  const fields = ['amplitude', 'correlation', 'velocity'].flatMap((name) =>
    [1, 2, 3].map((beam) => [`${name}Beam${beam}`, values]),
  );
  return { ts, range: cells, ...Object.fromEntries(fields) } as CurrentProfileSample;
}

describe('a quantity of current profiles', () => {
  it('fits the shared ranges to the cells of the first profile, with the far end first', () => {
    const amplitude = create();
    amplitude.addData(profile(0));
    // The last cell starts at 10 and is 0.5 long, so the axis ends at 10.5. The middle index of 20
    // cells is 10, which starts at 5.5.
    expect(amplitude.axisRangeRange.value).toEqual({ start: 0.5, end: 10.5 });
    expect(amplitude.yRange.value).toEqual({ start: 10.5, end: 0.5 });
    expect(amplitude.yStartStepHeatMap).toEqual({ start: 0.5, step: 0.5 });
    expect([amplitude.yLineValue.value, amplitude.xLineValueRange.value]).toEqual([5.5, 5.5]);
    expect(amplitude.yData.value![2]).toEqual({ name: 'Beam 3', values: [10] });
  });

  it('shows the profile nearest to the time line, or the earlier one if two are equally near', async () => {
    const amplitude = create();
    for (const ts of [0, 1000, 2000]) amplitude.addData(profile(ts));
    const slice = async (time: number) => {
      amplitude.xLineValueTime.value = time;
      await nextTick();
      return amplitude.atTimeDataset.readBack().beam1[0];
    };
    // Cell 0 holds the time in seconds. 500 ms is equally far from the profiles at 0 and 1000, so
    // the earlier one is expected.
    expect([await slice(-1e6), await slice(500), await slice(501), await slice(1e9)]).toEqual([0, 0, 1, 2]);
  });

  it('has its own history, even if it shares its ranges', async () => {
    const amplitude = create();
    const fields = { beam1: 'speed', beam2: 'speed', beam3: 'speed' } as const;
    const speed = create({ beamFields: fields, sharedRangeState: amplitude.sharedRangeState });
    // The amplitude goes first, because only it sets the shared cell size and line, from which the
    // speed chooses cell 10.
    amplitude.addData(profile(0));
    amplitude.addData(profile(1000));
    speed.addData({ ...profile(1000), speed: range });
    expect([...speed.atRangeDataset.readBack().beam2]).toEqual([5.5]);
    amplitude.yLineValue.value = 1;
    await nextTick();
    expect([...speed.atRangeDataset.readBack().beam2]).toEqual([1]);
    expect([...amplitude.atRangeDataset.readBack().beam2]).toEqual([1, 2]);
  });

  it.each([
    ['the edge of a cell', 0.7, 3],
    ['the farther half of a cell', 0.89, 3],
    ['the end of the axis', null, 3],
    ['a place beyond the cells', 1.2, NaN],
  ])('shows the cell that the line crosses at %s', async (_where, line, cell) => {
    const amplitude = create();
    // The cells start near 0.1, 0.3, 0.5 and 0.7. With these rounded numbers, 0.7 divides to
    // slightly less than 3 and would count as cell 2 without the margin.
    const [start, cellSize] = [Math.fround(0.1), Math.fround(0.2)]; // as a record stores them
    amplitude.addData(
      profile(
        0,
        [0, 1, 2, 3].map((index) => start + index * cellSize),
      ),
    );
    amplitude.yLineValue.value = line ?? amplitude.axisRangeRange.value.end;
    // Setting the line to the axis end moves it slightly back into cell 3. This ref has no such
    // setter, so it takes the moved value.
    amplitude.xLineValueRange.value = amplitude.yLineValue.value;
    await nextTick();
    expect([...amplitude.atRangeDataset.readBack().beam1]).toEqual([cell]);
    expect(amplitude.yData.value?.[0].values ?? [NaN]).toEqual([cell]);
  });

  it('works with a single cell', () => {
    const amplitude = create();
    // The time line starts at 2000 ms, so the slice shows the profile at 1000, with its value 1 at
    // both 3 and 3 + 2.
    amplitude.addMultipleData([0, 1000].map((ts) => ({ ...profile(ts, [3]), cellSize: 2 })));
    expect(amplitude.yRange.value).toEqual({ start: 5, end: 3 });
    const { range, beam1 } = amplitude.atTimeDataset.readBack();
    expect([[...range], [...beam1]]).toEqual([
      [3, 5],
      [1, 1],
    ]);
    expect(amplitude.yData.value).toBeUndefined();
    expect([...amplitude.atRangeDataset.readBack().beam1]).toEqual([0, 1]);
    expect(amplitude.heatMapDataset.nSamples).toBe(2);
  });
});

it('resets all value ranges when one limit changes', async () => {
  const state = ref({ ...currentProfileDashboardDefaults });
  const ranges = scope.run(() => createCurrentProfileRanges(state))!;
  ranges.amplitudeValueRange.value = { start: 20, end: 30 };
  // A new state object with the same limits must not undo a range that was set by hand.
  state.value = { ...state.value, showHeatmap: true };
  await nextTick();
  expect(ranges.amplitudeValueRange.value).toEqual({ start: 20, end: 30 });
  state.value = { ...state.value, velocityMax: 2 };
  await nextTick();
  expect([ranges.velocityValueRange.value, ranges.amplitudeValueRange.value]).toEqual([
    { start: -6, end: 2 },
    { start: 0, end: 100 },
  ]);
});

it.each([
  ['Beam', ['Beam 1', 'Beam 2', 'Beam 3']],
  ['vehicle', ['X', 'Y', 'Z']],
  ['enu', ['East', 'North', 'Up']],
  ['NED', ['North', 'East', 'Down']],
  ['Unknown', ['-', '-', '-']],
])('names the components of %s', (system, labels) => {
  expect(axisLabelsForCoordinateSystem(system, 3)).toEqual(labels);
});
