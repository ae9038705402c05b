import type { HeatmapSeries, ValueInterval } from '../../kit';
import { applyHeatmapMask } from './mask';
import { findGapThreshold, resampleHeatmapColumns } from './resample-columns';
import type { CellColumn, HeatmapGrid, HeatmapGridInput, MaskColumn } from './types';

const MAX_COLUMNS = 2000;

interface MappedData {
  x: readonly number[];
  columns: readonly CellColumn[];
  mask?: readonly MaskColumn[];
}

function readAll({ dataset, mapping }: HeatmapGridInput): MappedData {
  const { data } = dataset.readBack();
  const { x, values, mask } = mapping();
  return { x: data[x], columns: data[values], mask: mask && data[mask] } as MappedData;
}

/** Creates a new heatmap for each matrix, because the number of rows can change. */
function createRedrawer({ chart, rowsFrom, style }: HeatmapGridInput) {
  let series: HeatmapSeries | undefined;
  return {
    draw(columns: readonly CellColumn[], xStart: number, xStep: number): void {
      series?.dispose();
      series = chart.addHeatmap({
        ...style(),
        rows: columns[0].length,
        start: { x: xStart, y: rowsFrom.start },
        step: { x: xStep, y: rowsFrom.step },
      });
      series.setColumns(columns);
    },
    get series() {
      return series;
    },
  };
}

/** A heatmap with one column for each sample, spread evenly from the first X to the last. */
export function createStaticGrid(input: HeatmapGridInput): HeatmapGrid {
  const drawn = createRedrawer(input);
  let storedMask: Float32Array[] | undefined;

  function maskedColumns({ columns, mask }: MappedData): readonly CellColumn[] {
    const masked = applyHeatmapMask(columns, mask, storedMask, input.isMaskEnabled());
    ({ storedMask } = masked);
    return masked.values;
  }

  return {
    refresh() {
      if (input.dataset.nSamples === 0) return;
      const data = readAll(input);
      const { x } = data;
      drawn.draw(maskedColumns(data), x[0], (x[x.length - 1] - x[0]) / x.length);
    },
    update: () => drawn.series?.setColumns(maskedColumns(readAll(input))),
    setPalette: (palette) => drawn.series?.configure({ palette }),
    dispose: () => drawn.series?.dispose(),
  };
}

/**
 * A heatmap of data with gaps. It is redrawn whenever the X axis shows another interval, with a limited number of
 * columns.
 */
export function createGappedGrid(input: HeatmapGridInput): HeatmapGrid {
  const { maxColumns = MAX_COLUMNS, maxGapsInView, smallestStepX = 0 } = input.config;
  const { axisX } = input.chart;
  const drawn = createRedrawer(input);
  let emptyColumn: CellColumn | undefined;
  let gapThreshold: number | undefined;

  /**
   * Returns the visible part of the data. For an axis that fits to the data, this is all data: the fit needs its
   * extent.
   */
  function shownInterval(x: readonly number[]): ValueInterval | undefined {
    const [first, last] = [x[0], x[x.length - 1]];
    if (!axisX.isStopped && !axisX.options.defaultInterval) return { start: first, end: last };
    const { start, end } = axisX.interval;
    const shown = { start: Math.max(first, Math.min(start, end)), end: Math.min(last, Math.max(start, end)) };
    return shown.start <= shown.end ? shown : undefined;
  }

  function refresh(): void {
    if (input.dataset.nSamples === 0) return;
    const { x, columns, mask } = readAll(input);
    const { gapIndices = [0] } = input.config;
    if (maxGapsInView !== undefined && gapIndices.length > maxGapsInView) {
      gapThreshold ??= findGapThreshold(x, gapIndices);
    }
    const interval = shownInterval(x);
    if (!interval) return;
    emptyColumn ??= new Float32Array(columns[0].length).fill(-Infinity);
    const { matrix, xStart, xStep } = resampleHeatmapColumns({
      columns,
      x,
      emptyColumn,
      interval,
      smallestStepX,
      gapIndices,
      maxColumns,
      maxGapsInView,
      gapThreshold,
      mask: input.isMaskEnabled() ? mask : undefined,
    });
    drawn.draw(matrix, xStart, xStep);
  }

  const stopAxis = axisX.on('intervalChange', refresh);
  return {
    refresh,
    update: refresh,
    setPalette: (palette) => drawn.series?.configure({ palette }),
    dispose() {
      stopAxis();
      drawn.series?.dispose();
    },
  };
}
