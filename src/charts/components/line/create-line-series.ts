import { toValue, watch, type MaybeRef, type Ref } from 'vue';
import type { ChartXY, DataSet, LineSeries, LineSeriesOptions } from '../../kit';
import { seriesColor } from '../common/series-color';
import type { KeyedSeriesSpec, SeriesKey } from '../common/types';
import { buildMaskedLineDataSet, maskedColumn } from './masked-data-set';

interface LineSeriesControl {
  /** Hides the line with that key, or shows it again. */
  toggleLine(key: SeriesKey): void;
  /** Stops following the data and the list of series. The lines are disposed with their chart. */
  dispose(): void;
}

/** Draws a line for each series. All lines are rebuilt if the list changes, or if the data of a masked series changes. */
export function createLineSeries(
  chart: ChartXY,
  dataset: MaybeRef<DataSet>,
  series: MaybeRef<readonly KeyedSeriesSpec[]>,
  isLinePoints = true,
  disableInteractions = false,
  isMaskEnabled: Readonly<Ref<boolean>>,
): LineSeriesControl {
  const lines = new Map<SeriesKey, LineSeries>();
  const hidden = new Set<SeriesKey>();
  let stopData: (() => void)[] = [];

  function optionsOf(spec: KeyedSeriesSpec, position: number): Partial<LineSeriesOptions> {
    const color = seriesColor(spec, position, toValue(dataset));
    return {
      name: spec.label,
      curve: spec.curvePreprocessing,
      stroke: { color, width: 0 },
      pointSize: 4,
      pointDisplay: 'sparse',
      pointColor: isLinePoints ? color : null,
      // Transparent, because areas can overlap.
      areaColor: spec.isFilled ? `color-mix(in srgb, ${color} 35%, transparent)` : null,
      highlightsOnHover: !disableInteractions,
      hasCursor: !disableInteractions,
      isVisible: !hidden.has(spec.key),
    };
  }

  function addLine(spec: KeyedSeriesSpec, position: number): LineSeries {
    const { x, y, color, size, rotation, lookupValue, mask } = spec.mapping;
    const options = optionsOf(spec, position);
    const data = toValue(dataset);
    if (typeof y === 'number') {
      if (mask !== undefined) throw new Error('line mask is not supported for constant values');
      return addConstant(options, data.readBack()[x], y);
    }
    const isMasked = mask !== undefined && isMaskEnabled.value;
    return chart.addLineSeries({
      ...options,
      data: buildMaskedLineDataSet(data, spec.mapping, isMaskEnabled.value),
      mapping: { x, y: isMasked ? maskedColumn(y!) : y!, color, size, rotation, lookupValue },
    });
  }

  /** Adds a horizontal line from the first to the last X of the current data. Cursors ignore it: its value is known. */
  function addConstant(
    options: Partial<LineSeriesOptions>,
    x: ArrayLike<number> = [],
    y: number,
  ): LineSeries {
    const line = chart.addLineSeries({ ...options, hasCursor: false });
    if (x.length > 0) line.data.setSamples({ x: [x[0], x[x.length - 1]], y: [y, y] });
    return line;
  }

  function rebuild(): void {
    for (const line of lines.values()) line.dispose();
    lines.clear();
    toValue(series).forEach((spec, position) => lines.set(spec.key, addLine(spec, position)));
  }

  function followData(): void {
    stopData.forEach((stop) => stop());
    const hasMask = toValue(series).some(({ mapping }) => mapping.mask !== undefined);
    const data = toValue(dataset);
    stopData = hasMask
      ? [data.on('change', rebuild), data.on('clear', rebuild), watch(isMaskEnabled, rebuild)]
      : [];
  }

  const stopSeries = watch(
    () => toValue(series),
    () => {
      hidden.clear();
      followData();
      rebuild();
    },
    { immediate: true },
  );

  return {
    toggleLine(key) {
      const line = lines.get(key);
      if (!line) return console.warn('could not toggle');
      const isVisible = !line.options.isVisible;
      line.configure({ isVisible });
      if (isVisible) hidden.delete(key);
      else hidden.add(key);
    },
    dispose() {
      stopSeries();
      stopData.forEach((stop) => stop());
    },
  };
}
