/*
 * Turns the series of a chart into legend entries and tracks which of them are visible. Tabs form
 * a group that shows one series at a time, while lines are switched independently. The visibility
 * is computed from the list that `read` returns and starts over when that list is replaced, so
 * earlier toggles are lost.
 */
import { ref, watch } from 'vue';
import { seriesColor } from '../common/series-color';
import type { SeriesKey } from '../common/types';
import type { DataSet } from '../../kit';
import type { LegendEntry, LegendSource, SeriesVisibility } from './types';

/** Returns no entry for a single series, and none for a single tab: there is nothing to choose. */
export function legendEntries(series: readonly LegendSource[] | undefined, dataset?: DataSet): LegendEntry[] {
  if (!series || series.length === 1) return [];
  const hasTabs = series.filter((entry) => entry.isTab).length > 1;
  // Colors are assigned before filtering, so a dropped tab still counts: for tab "a" and line "b",
  // "b" keeps position 1.
  return series
    .map((entry, position) => ({
      label: entry.label,
      color: seriesColor(entry, position, dataset),
      isTab: entry.isTab,
      key: entry.key,
    }))
    .filter((entry) => hasTabs || !entry.isTab);
}

export function useSeriesVisibility(read: () => readonly LegendSource[] | undefined) {
  const visible = ref<SeriesVisibility>({});
  watch(
    read,
    (series = []) => {
      const firstTab = series.find((entry) => entry.isTab);
      visible.value = Object.fromEntries(
        series.map((entry) => [entry.key, !entry.isTab || entry === firstTab]),
      );
    },
    { immediate: true },
  );

  /** Returns false if no series has that key. */
  function toggle(key: SeriesKey): boolean {
    const series = read() ?? [];
    const toggled = series.find((entry) => entry.key === key);
    if (!toggled) {
      console.warn(`tried to toggle ${key} which wasn't found`);
      return false;
    }
    const next = { ...visible.value };
    if (toggled.isTab) for (const entry of series) if (entry.isTab) next[entry.key] = false;
    // A tab can only be switched on, so at least one stays selected.
    next[key] = toggled.isTab || !visible.value[key];
    visible.value = next;
    return true;
  }

  return { visible, toggle };
}
