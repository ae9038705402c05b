import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import { beamValuesAt } from '../common/beam-values';
import { nearestIndex } from '../common/sample-history';
import type { ValueInterval } from '../../kit';
import { createSpectrumCopier } from './copy-spectrum';
import { computeDistribution } from './distribution';
import { byBeam, createSpectrumSeries } from './spectrum-data-sets';
import { SpectrumStorage } from './spectrum-storage';
import { createSpectrumRanges, type SpectrumAxisLimits } from './spectrum-ranges';
import type { SpectrumSample, StoredSpectrum } from './types';

/** Maximum time before or after the history, in ms, at which the nearest spectrum is still shown. */
const SLICE_REACH = 500;

export interface SpectrumDashboardOptions {
  axisLimits?: Readonly<Ref<SpectrumAxisLimits | undefined>>;
}

/** The data of a spectrum dashboard. Every added spectrum updates all data sets. */
export function createSpectrumDashboard({ axisLimits }: SpectrumDashboardOptions = {}) {
  const { ranges, fitToBins, fitToAmplitudes } = createSpectrumRanges(axisLimits);
  const histogramYRange = ref<ValueInterval>({ start: 0, end: 100 });
  const heatmapXRange = ref(60_000);
  /**
   * Positions of three lines: the frequency of the time series, the frequency of the value table, the time of the
   * slice.
   */
  const yLineValue = ref(0);
  const xLineValueFrequency = ref<number | null>();
  const xLineValueTime = ref(2000);

  const stored = shallowRef<SpectrumStorage>();
  const newest = shallowRef<StoredSpectrum>();
  const beamCount = computed(() => stored.value?.beamCount ?? 0);
  const copy = createSpectrumCopier();
  let shownSlice: StoredSpectrum | undefined;

  function begin(first: StoredSpectrum): SpectrumStorage {
    fitToBins(first.frequency);
    return (stored.value = new SpectrumStorage(first));
  }

  function addData(sample: SpectrumSample): void {
    if (!hasBins(sample)) return;
    const spectrum = copy(sample, beamCount.value);
    const storage = stored.value ?? begin(spectrum);
    fitToAmplitudes([spectrum]);
    storage.add(spectrum);
    showNewest(storage);
    storage.timeSeries.append(storage.history.samples, chosenBin(storage));
    showDistribution(storage);
  }

  function addMultipleData(samples: readonly SpectrumSample[]): void {
    const spectra = samples.filter(hasBins);
    if (spectra.length === 0) return;
    const beams = beamCount.value || spectra[0].amplitudes.length;
    const batch = spectra.map((spectrum) => copy(spectrum, beams));
    const storage = stored.value ?? begin(batch[0]);
    fitToAmplitudes(batch);
    storage.merge(batch);
    showNewest(storage);
    storage.timeSeries.rewrite(storage.history.samples, chosenBin(storage));
    showDistribution(storage);
  }

  function showNewest(storage: SpectrumStorage): void {
    const { frequency, amplitudes } = storage.newest;
    const middle = frequency[Math.floor(frequency.length / 2)];
    if (!(yLineValue.value >= frequency[0] && yLineValue.value <= frequency[frequency.length - 1])) {
      yLineValue.value = middle;
    }
    xLineValueFrequency.value ??= middle;
    newest.value = storage.newest;
    storage.datasets.datasetContinuous.setSamples({ frequency, ...byBeam(amplitudes) });
    showSlice();
  }

  function showSlice(): void {
    const slice = stored.value?.history.nearest(xLineValueTime.value, SLICE_REACH);
    if (!slice || slice === shownSlice) return;
    shownSlice = slice;
    stored.value!.datasets.atTimeDataset.setSamples({
      frequency: slice.frequency,
      ...byBeam(slice.amplitudes),
    });
  }

  function chosenBin({ bins }: SpectrumStorage): number {
    return nearestIndex(bins.length, (index) => bins[index], yLineValue.value);
  }

  function showDistribution({ datasets }: SpectrumStorage): void {
    const { ts: _, ...beams } = datasets.atRangeDataset.readBack();
    const { x, percents } = computeDistribution(Object.values(beams));
    datasets.histogramDataset.setSamples({ x, ...byBeam(percents) });
  }

  watch(xLineValueTime, showSlice);
  watch(yLineValue, () => {
    const storage = stored.value;
    if (!storage) return;
    storage.timeSeries.moveTo(storage.history.samples, chosenBin(storage));
    showDistribution(storage);
  });

  return {
    ...ranges,
    histogramYRange,
    heatmapXRange,
    yLineValue,
    xLineValueFrequency,
    xLineValueTime,
    xPos: computed(() => xLineValueFrequency.value),
    yData: computed(
      () =>
        newest.value &&
        beamValuesAt(newest.value.frequency, newest.value.amplitudes, xLineValueFrequency.value),
    ),
    beamCount,
    series: computed(() => createSpectrumSeries(beamCount.value)),
    datasets: computed(() => stored.value?.datasets),
    addData,
    addMultipleData,
  };
}

function hasBins({ frequency, amplitudes }: SpectrumSample): boolean {
  return frequency.length > 0 && amplitudes.length > 0;
}
