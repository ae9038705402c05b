/*
 * Copies the configuration to the axis once and then watches visibility alone. The returned
 * function ends that watch.
 */
import { watch, type Ref } from 'vue';
import type { Axis } from '../../kit';
import type { ChartAxisConfig } from '../common/types';

/** Applies a configuration to an axis. Later changes of its fields have no effect, except those of `isVisible`. */
export function setupChartAxis(axis: Axis, config: Readonly<Ref<ChartAxisConfig>>): () => void {
  const { title = '', unit = '', intervalDefault, intervalLimits: limits } = config.value;
  // Without a title, a unit such as 'm' becomes the title '(m)', and the unit itself is emptied so
  // that it does not appear twice.
  axis.configure({
    title: title || (unit && `(${unit})`),
    unit: title ? unit : '',
    restrictions: limits ? { min: limits.start, max: limits.end } : {},
    defaultInterval: intervalDefault ?? limits ?? null,
    scrollMargins: config.value.scrollMargins ?? { start: 1, end: 1 },
  });
  return watch(
    () => config.value.isVisible ?? true,
    (isVisible) =>
      axis.configure({
        thickness: isVisible ? (config.value.thickness ?? null) : 0,
        marginAfterTicks: isVisible ? 5 : 0,
        marginAfterTitle: 0,
      }),
    { immediate: true },
  );
}
