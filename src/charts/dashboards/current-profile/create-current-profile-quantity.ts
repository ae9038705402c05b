import { computed, shallowRef, watch } from 'vue';
import type { ChartSeriesSpec, SeriesMapping } from '../../components/common/types';
import { SampleHistory } from '../common/sample-history';
import { TimeSeriesAtPlace } from '../common/time-series';
import { SchemaDataSet } from '../../components/heatmap/schema-data-set';
import { createDataSet } from '../../kit';
import { cellAt } from './cell-at';
import { createRangeState, fitToCells, type CurrentProfileRangeState } from './range-state';
import type { CurrentProfileSample, ProfileField } from './types';

/** Nearly three hours at the usual rate of one profile a second. With 40 cells, each quantity uses 10 MB. */
const MAX_PROFILES = 10_000;

const beams = ['beam1', 'beam2', 'beam3'] as const;
type Beam = (typeof beams)[number];

/** The values of one quantity at one time. */
interface StoredProfile extends Record<Beam, Float32Array> {
  ts: number;
  range: Float64Array;
}

interface CurrentProfileQuantityOptions {
  beamFields?: Record<Beam, ProfileField>;
  /** Range state of another quantity, which updates this state from its data. */
  sharedRangeState?: CurrentProfileRangeState;
}

const amplitudeFields = {
  beam1: 'amplitudeBeam1',
  beam2: 'amplitudeBeam2',
  beam3: 'amplitudeBeam3',
} as const;

function perBeam<Value>(valueOf: (beam: Beam) => Value): Record<Beam, Value> {
  return { beam1: valueOf('beam1'), beam2: valueOf('beam2'), beam3: valueOf('beam3') };
}

function seriesOf(map: (beam: Beam) => SeriesMapping): ChartSeriesSpec[] {
  return beams.map((beam, index) => ({ label: `Beam ${index + 1}`, mapping: map(beam) }));
}

/** The data of one quantity in a current-profile dashboard. Every added profile updates all data sets. */
export function createCurrentProfileQuantity({
  beamFields = amplitudeFields,
  sharedRangeState,
}: CurrentProfileQuantityOptions = {}) {
  const rangeState = sharedRangeState ?? createRangeState();
  const { xLineValueTime, xLineValueRange, yLineValue } = rangeState;
  const history = new SampleHistory<StoredProfile>(MAX_PROFILES);
  const newest = shallowRef<StoredProfile>();
  let cells: Float64Array = new Float64Array(0);
  let slice: StoredProfile | undefined;

  const floats = perBeam(() => Float32Array);
  const atTimeDataset = createDataSet({ range: Float64Array, ...floats });
  const atRangeDataset = createDataSet({ ts: Float64Array, ...floats }, { maxSamples: MAX_PROFILES });
  const atRange = new TimeSeriesAtPlace<StoredProfile>(
    atRangeDataset,
    (profile, beam, cell) => profile[beams[beam]][cell],
  );
  const heatMapDataset = new SchemaDataSet({
    schema: { x: 'array', ...perBeam(() => 'matrix') },
    maxSamples: MAX_PROFILES,
  });

  let givenRange: CurrentProfileSample['range'] | undefined;
  let range: Float64Array = new Float64Array(0);

  /** Copies a profile. The ranges are copied only if the caller has a new list: profiles of one layout share them. */
  function copy(sample: CurrentProfileSample): StoredProfile {
    if (sample.range !== givenRange) range = Float64Array.from(sample.range);
    givenRange = sample.range;
    const copyBeam = (beam: Beam) => {
      const values = sample[beamFields[beam]];
      return Float32Array.from(range, (_, cell) => values?.[cell] ?? NaN);
    };
    return { ts: sample.ts, range, ...perBeam(copyBeam) };
  }

  function take(sample: CurrentProfileSample): StoredProfile {
    const isFirst = cells.length === 0;
    const profile = copy(sample);
    if (isFirst) cells = profile.range;
    if (!sharedRangeState) fitToCells(rangeState, sample, isFirst);
    return profile;
  }

  function addData(sample: CurrentProfileSample): void {
    const profile = take(sample);
    history.append(profile);
    heatMapDataset.appendSample({ x: profile.ts, ...perBeam((beam) => profile[beam]) });
    show();
    atRange.append(history.samples, chosenCell());
  }

  /** Adds a batch, which can contain profiles older than the newest one. */
  function addMultipleData(samples: readonly CurrentProfileSample[]): void {
    if (samples.length === 0) return;
    history.merge(samples.map(take));
    const profiles = history.samples;
    heatMapDataset.setSamples({
      x: profiles.map(({ ts }) => ts),
      ...perBeam((beam) => profiles.map((profile) => profile[beam])),
    });
    show();
    atRange.rewrite(profiles, chosenCell());
  }

  function show(): void {
    newest.value = history.samples.at(-1);
    showSlice();
  }

  function showSlice(): void {
    const nearest = history.nearest(xLineValueTime.value);
    if (!nearest || nearest === slice) return;
    slice = nearest;
    const [first] = nearest.range;
    // A line needs two points: a single cell has the same value at its start and its end.
    const isSingle = nearest.range.length === 1;
    atTimeDataset.setSamples({
      range: isSingle ? [first, first + rangeState.rangeStep.value] : nearest.range,
      ...perBeam((beam) => (isSingle ? [nearest[beam][0], nearest[beam][0]] : nearest[beam])),
    });
  }

  /** Returns the index of the cell at the line, or -1, which has no values, if the line is outside the cells. */
  function chosenCell(): number {
    const cellSize = rangeState.rangeStep.value;
    return cellAt(yLineValue.value, { start: cells[0], cellSize, count: cells.length }) ?? -1;
  }

  watch(xLineValueTime, showSlice);
  watch(yLineValue, () => atRange.moveTo(history.samples, chosenCell()));

  return {
    ...rangeState,
    sharedRangeState: rangeState,
    xPos: computed(() => xLineValueRange.value),
    yData: computed(() => {
      const profile = newest.value;
      const chosen = xLineValueRange.value;
      if (!profile || chosen === undefined || profile.range.length < 2) return undefined;
      const [start, second] = profile.range;
      const cell = cellAt(chosen, { start, cellSize: second - start, count: profile.range.length });
      if (cell === undefined) return undefined;
      return beams.map((beam, index) => ({ name: `Beam ${index + 1}`, values: [profile[beam][cell]] }));
    }),
    atTimeDataset,
    atRangeDataset,
    heatMapDataset,
    sliceSeries: seriesOf((beam) => ({ x: beam, y: 'range' })),
    timeSeries: seriesOf((beam) => ({ x: 'ts', y: beam })),
    heatmapSeries: seriesOf((beam) => ({ x: 'x', values: beam })),
    addData,
    addMultipleData,
  };
}
