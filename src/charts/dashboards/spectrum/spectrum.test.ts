import { afterEach, describe, expect, it } from 'vitest';
import { effectScope, nextTick, ref } from 'vue';
import { createSpectrumDashboard, type SpectrumDashboardOptions } from './create-spectrum-dashboard';
import { computeDistribution } from './distribution';
import { MAX_SPECTRA } from './spectrum-storage';
import { thresholdBoxOutline } from './threshold-boxes';
import type { SpectrumDashboardState, SpectrumSample } from './types';

let scope = effectScope();
afterEach(() => {
  scope.stop();
  scope = effectScope();
});
const create = (options?: SpectrumDashboardOptions) => scope.run(() => createSpectrumDashboard(options))!;
type Dashboard = ReturnType<typeof create>;

const frequency = [500, 750, 1000, 1250, 1500];
/** One beam with the same amplitude in every bin, or with the given ones. */
const sample = (ts: number, amplitudes: number | number[]): SpectrumSample => ({
  ts,
  frequency,
  amplitudes: [typeof amplitudes === 'number' ? frequency.map(() => amplitudes) : amplitudes],
});
const beam = (dashboard: Dashboard, name: 'datasetAvgLast60' | 'datasetAvgCumulative' | 'atTimeDataset') => [
  ...dashboard.datasets.value![name].readBack().amplitudeBeam1,
];

describe('spectrum dashboard', () => {
  it.each([
    [[0, 30_000, 61_000], 25, 20],
    [[0, 60_000], 15, 15],
    [[0, 70_000], 20, 15],
  ])('computes the means of the last 60 s and of all spectra, at %o', (times, recent, all) => {
    const dashboard = create();
    times.forEach((ts, index) => dashboard.addData(sample(ts, 10 * (index + 1))));
    expect(beam(dashboard, 'datasetAvgLast60')[0]).toBe(recent);
    expect(beam(dashboard, 'datasetAvgCumulative')[0]).toBe(all);
  });

  it('ignores missing amplitudes in means and ranges', () => {
    const dashboard = create();
    dashboard.addData(sample(0, [-Infinity, -Infinity, 3, 4, 5]));
    dashboard.addData(sample(1000, [1, NaN, 5, 6, 7]));
    expect(beam(dashboard, 'datasetAvgLast60')).toEqual([1, NaN, 4, 5, 6]);
    dashboard.addData(sample(90_000, 9));
    expect(beam(dashboard, 'datasetAvgLast60')).toEqual([9, 9, 9, 9, 9]);
    expect(beam(dashboard, 'datasetAvgCumulative')).toEqual([
      5,
      9,
      expect.closeTo(17 / 3, 5),
      expect.closeTo(19 / 3, 5),
      7,
    ]);
    expect(dashboard.axisAmplitudeRangeTop.value).toEqual({ start: 1, end: 9 });
  });

  it('fits its ranges and lines to the first spectrum', async () => {
    const axisLimits = ref({ frequency: { start: 400, end: 600 }, amplitude: { start: -50, end: 100 } });
    const dashboard = create({ axisLimits });
    expect(dashboard.xRangeTop.value).toEqual({ start: 400, end: 600 });
    dashboard.addData(sample(0, [1, 2, 3, 4, 5]));
    expect(dashboard.xRangeTop.value).toEqual({ start: 500, end: 1500 });
    expect(dashboard.yStartStepHeatMap).toEqual({ start: 500, step: 250 });
    expect([dashboard.yLineValue.value, dashboard.xLineValueFrequency.value]).toEqual([1000, 1000]);
    expect(dashboard.yData.value).toEqual([{ name: 'Beam 1', values: [3] }]);
    dashboard.xLineValueFrequency.value = 1380;
    expect(dashboard.yData.value).toEqual([{ name: 'Beam 1', values: [5] }]);

    dashboard.axisAmplitudeRangeTop.value = { start: 0, end: 10 };
    axisLimits.value = structuredClone({
      frequency: { start: 400, end: 600 },
      amplitude: { start: -50, end: 100 },
    });
    await nextTick();
    expect(dashboard.axisAmplitudeRangeTop.value).toEqual({ start: 0, end: 10 });
  });

  it('shows the spectrum nearest to the time line, unless the line is too far from the history', async () => {
    const dashboard = create();
    const slice = async (time: number) => {
      dashboard.xLineValueTime.value = time;
      await nextTick();
      return beam(dashboard, 'atTimeDataset')[0];
    };
    for (const ts of [0, 250, 500, 5000]) dashboard.addData(sample(ts, ts));
    expect([
      await slice(-501),
      await slice(-499),
      await slice(375),
      await slice(2900),
      await slice(5501),
    ]).toEqual([500, 0, 250, 5000, 5000]);
  });

  it('updates the time series immediately when the frequency line moves', async () => {
    const dashboard = create();
    dashboard.addData(sample(0, [1, 2, 3, 4, 5]));
    dashboard.addData(sample(1000, [6, 7, 8, 9, 10]));
    const series = () => [...dashboard.datasets.value!.atRangeDataset.readBack().amplitudeBeam1];
    expect(series()).toEqual([3, 8]);
    dashboard.yLineValue.value = 1300;
    await nextTick();
    expect(series()).toEqual([4, 9]);
    dashboard.addData(sample(2000, 0));
    expect(series()).toEqual([4, 9, 0]);
  });

  it('adds a late batch to the history in order of time, without known spectra', () => {
    const dashboard = create();
    dashboard.addData(sample(3000, 3));
    dashboard.addMultipleData([1, 2, 3, 4].map((second) => sample(second * 1000, second)));
    const { heatMapDataset, atRangeDataset } = dashboard.datasets.value!;
    expect(heatMapDataset.data.x).toEqual([1000, 2000, 3000, 4000]);
    expect([...atRangeDataset.readBack().ts]).toEqual([1000, 2000, 3000, 4000]);
    expect(beam(dashboard, 'datasetAvgCumulative')[0]).toBe(2.5);
    expect(beam(dashboard, 'datasetAvgLast60')[0]).toBe(2.5);
  });

  it('limits its history, but not the mean of all spectra', () => {
    const dashboard = create();
    for (let index = 0; index < MAX_SPECTRA + 100; index++) {
      dashboard.addData({ ts: index * 1000, frequency: [1, 2], amplitudes: [[index < 100 ? 100 : 0, 0]] });
    }
    const { heatMapDataset, atRangeDataset } = dashboard.datasets.value!;
    expect([heatMapDataset.nSamples, atRangeDataset.sampleCount]).toEqual([MAX_SPECTRA, MAX_SPECTRA]);
    expect(beam(dashboard, 'datasetAvgCumulative')[0]).toBeCloseTo(10_000 / (MAX_SPECTRA + 100), 5);
  });

  it('uses the matching part of a spectrum with other beams or bins than the first', () => {
    const dashboard = create();
    dashboard.addData({ ts: 0, frequency, amplitudes: [] });
    dashboard.addData(sample(0, 1));
    dashboard.addData({
      ts: 1,
      frequency: [500, 750],
      amplitudes: [
        [3, 3],
        [4, 4],
      ],
    });
    expect([dashboard.beamCount.value, beam(dashboard, 'datasetAvgCumulative')]).toEqual([
      1,
      [2, 2, 1, 1, 1],
    ]);
  });
});

describe('distribution', () => {
  it.each([
    [
      'from the lowest to the highest',
      [[0, 5, 10]],
      10,
      [
        [0, 100 / 3],
        [5, 100 / 3],
        [9, 100 / 3],
      ],
    ],
    ['of equal values', [[40, 40]], 40, [[5, 100]]],
    [
      'of finite values only',
      [[-Infinity, 0, 0, 10, NaN]],
      10,
      [
        [0, 200 / 3],
        [9, 100 / 3],
      ],
    ],
  ])('%s', (_, lists, end, filled) => {
    const { x, percents } = computeDistribution(lists);
    expect(x.at(-1)).toBe(end);
    const bins = percents[0].slice(0, -1).flatMap((percent, bin) => (percent ? [[bin, percent]] : []));
    expect(bins).toEqual(filled.map(([bin, percent]) => [bin, expect.closeTo(percent)]));
    // The highest bin ends at the last position; otherwise it would have no width.
    expect([x.length, percents[0].at(-1)]).toEqual([11, percents[0][9]]);
  });
});

describe('threshold box', () => {
  const state = { showThresholdBox: true } as SpectrumDashboardState;
  const broad = {
    broadbandThresholdBoxFloor: 20,
    broadbandThresholdBoxRoof: 60,
    broadbandThresholdBoxRadius: 160,
  };
  const narrow = {
    narrowBandThresholdBoxFloor: 20,
    narrowBandThresholdBoxRoof: 60,
    narrowBandThresholdBoxRadius: 110,
  };
  const single = { thresholdBoxFloor: 1, thresholdBoxRoof: 2, thresholdBoxRadius: 700 };

  it.each([
    [broad, [840, 1160]],
    [{ ...broad, ...narrow, bandwidth: 'Narrowband' }, [890, 1110]],
    [{ ...broad, ...narrow, bandwidth: 'Narrowband', narrowBandThresholdBoxRoof: NaN }, [840, 1160]],
    [{ ...broad, ...single }, [500, 1500]],
    [{ ...broad, showThresholdBox: false }, []],
  ])('%o', (box, raised) => {
    const outline = thresholdBoxOutline({ ...state, ...box }, { start: 500, end: 1500 });
    expect(outline.slice(2, 4).map(({ x }) => x)).toEqual(raised);
  });

  it('is a line along the floor with a box in the middle of the interval', () => {
    const outline = thresholdBoxOutline({ ...state, ...broad }, { start: 500, end: 1500 });
    expect(outline.map(({ x, y }) => [x, y])).toEqual([
      [500, 20],
      [840, 20],
      [840, 60],
      [1160, 60],
      [1160, 20],
      [1500, 20],
    ]);
    expect(thresholdBoxOutline({ ...state, ...broad }, { start: 5, end: 5 })).toEqual([]);
  });
});
