import { ref, watch, type Ref } from 'vue';
import { isSameInterval, type ValueInterval } from '../../kit';
import { finiteExtent } from './distribution';
import type { StoredSpectrum } from './types';

export interface SpectrumAxisLimits {
  frequency?: ValueInterval;
  amplitude?: ValueInterval;
}

/** The intervals that the charts of a spectrum dashboard share. They come from `axisLimits` until there is data. */
export function createSpectrumRanges(axisLimits?: Readonly<Ref<SpectrumAxisLimits | undefined>>) {
  const xRangeTop = ref<ValueInterval>({ start: 0, end: 1 });
  const xRangeBottom = ref<ValueInterval>({ start: 0, end: 1 });
  const axisAmplitudeRangeTop = ref<ValueInterval>({ start: 0, end: 1 });
  const axisAmplitudeRangeBottom = ref<ValueInterval>({ start: 0, end: 1 });
  const dataFrequencyRange = ref<ValueInterval>();
  /** First bin and bin width of the heatmap. A plain object, because the heatmap reads it only when it is built. */
  const yStartStepHeatMap = { start: 0, step: 1 };
  let hasLimits = false;
  let amplitudes: ValueInterval = { start: Infinity, end: -Infinity };

  function showFrequencies({ start, end }: ValueInterval): void {
    xRangeTop.value = { start, end };
    xRangeBottom.value = { start, end };
    yStartStepHeatMap.start = start;
  }

  function showAmplitudes({ start, end }: ValueInterval): void {
    axisAmplitudeRangeTop.value = { start, end };
    axisAmplitudeRangeBottom.value = { start, end };
  }

  /** Fits the frequency axes to the bins of the first spectrum, which all spectra share. */
  function fitToBins(bins: Float32Array): void {
    dataFrequencyRange.value = { start: bins[0], end: bins[bins.length - 1] };
    showFrequencies(dataFrequencyRange.value);
    yStartStepHeatMap.step = bins.length > 1 ? bins[1] - bins[0] : 1;
  }

  /** Without given limits, the amplitude axes include all amplitudes since the start. */
  function fitToAmplitudes(spectra: readonly StoredSpectrum[]): void {
    if (hasLimits) return;
    const { start, end } = finiteExtent(spectra.flatMap((spectrum) => spectrum.amplitudes));
    const widened = { start: Math.min(start, amplitudes.start), end: Math.max(end, amplitudes.end) };
    if (widened.start > widened.end) return;
    if (!isSameInterval(widened, amplitudes)) showAmplitudes(widened);
    amplitudes = widened;
  }

  // All limits are compared as numbers: a new object with the same limits must not undo the user's zoom.
  const endOf = (axis: keyof SpectrumAxisLimits, end: keyof ValueInterval) => () =>
    axisLimits?.value?.[axis]?.[end];
  watch(
    [
      endOf('frequency', 'start'),
      endOf('frequency', 'end'),
      endOf('amplitude', 'start'),
      endOf('amplitude', 'end'),
    ],
    () => {
      const limits = axisLimits?.value;
      if (!limits) return;
      hasLimits = true;
      if (limits.frequency && !dataFrequencyRange.value) showFrequencies(limits.frequency);
      if (limits.amplitude) showAmplitudes(limits.amplitude);
    },
    { immediate: true },
  );

  return {
    ranges: {
      xRangeTop,
      xRangeBottom,
      axisAmplitudeRangeTop,
      axisAmplitudeRangeBottom,
      dataFrequencyRange,
      yStartStepHeatMap,
    },
    fitToBins,
    fitToAmplitudes,
  };
}
