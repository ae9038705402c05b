import { computed, shallowRef, watch } from 'vue';
import type { ChartSeriesSpec, KeyedSeriesSpec, SeriesKey } from './types';

/** The series of a chart with their keys. A new list of series is read only when `redrawKey` changes. */
export function useKeyedSeries(read: () => readonly ChartSeriesSpec[], redrawKey: () => number) {
  const keys = new Map<string, SeriesKey>();

  function withKeys(series: readonly ChartSeriesSpec[]): KeyedSeriesSpec[] {
    const names = new Set<string>();
    return series.map((spec) => {
      // Labels can be equal, for example in an unknown coordinate system, but each series needs its own key.
      let name = spec.label;
      while (names.has(name)) name += '\n';
      names.add(name);
      const key = keys.get(name) ?? crypto.randomUUID();
      keys.set(name, key);
      return { ...spec, key };
    });
  }

  const series = shallowRef(withKeys(read()));
  watch(redrawKey, () => (series.value = withKeys(read())));
  return { series, hasMask: computed(() => series.value.some(({ mapping }) => mapping.mask !== undefined)) };
}
