/*
 * Draws live samples as a heatmap and decides on each change whether to append columns or to lay
 * out the whole grid again. A refresh reads from the data set, places the samples in columns of
 * one width, and remembers their newest X values for the next placement. The series is created at
 * the first refresh with enough data, so the other methods must cope without one.
 */
import type { HeatmapSeries } from '../../kit';
import { RECENT_SAMPLES } from '../common/gaps';
import {
  MAX_SCROLLING_COLUMNS,
  isFasterThanColumns,
  placeAtFixedStep,
  placeInTime,
  usualWidth,
  type Samples,
} from './scrolling-columns';
import type { HeatmapGrid, HeatmapGridInput } from './types';

/** A heatmap that grows at its right end with the new samples of the data set. */
export function createScrollingGrid(input: HeatmapGridInput): HeatmapGrid {
  const { chart, dataset, rowsFrom } = input;
  const { fixedTimestep, gapIndices } = input.config;
  // With gap indices the fixed step is ignored, and columns are placed by the time of their
  // samples.
  const fixedStep = gapIndices ? undefined : fixedTimestep;
  /** X of the newest samples drawn. */
  let recent: readonly number[] = [];
  /** The column width is based on only a few samples, and is computed again when there are more. */
  let isRough = true;
  let series: HeatmapSeries | undefined;

  function read(isWhole: boolean): Samples {
    // Either way of reading resets the count of new samples, so `refresh` must check that count
    // first.
    const { data } = isWhole ? dataset.readBack() : dataset.readBackNew();
    const { x, values } = input.mapping();
    return { x: data[x], columns: data[values] } as Samples;
  }

  function create({ columns }: Samples): HeatmapSeries {
    return chart.addHeatmap({
      ...input.style(),
      rows: columns[0].length,
      maxColumns: MAX_SCROLLING_COLUMNS,
    });
  }

  function add(grid: HeatmapSeries, samples: Samples, width: number, last?: number): void {
    const { start, columns } =
      fixedStep === undefined
        ? placeInTime(samples, width, last, recent)
        : placeAtFixedStep(samples, fixedStep, last, recent);
    // Updated after the placement, which needs the X values from before these samples.
    recent = [...recent, ...samples.x.slice(-RECENT_SAMPLES)].slice(-RECENT_SAMPLES);
    if (start === undefined) {
      grid.appendColumns(columns);
    } else {
      grid.setColumns(columns);
      // Read after `setColumns`, when the grid may hold fewer columns than it was given. The start
      // then moves right: 200 dropped columns of width 2 move it by 400.
      const dropped = columns.length - grid.columnCount;
      grid.configure({
        start: { x: start + dropped * width, y: rowsFrom.start },
        step: { x: width, y: rowsFrom.step },
      });
    }
  }

  function refresh(isWhole = false): void {
    // The first drawing waits for two samples, since a distance between samples needs two X
    // values.
    if (dataset.nSamples < (series ? 1 : 2)) return;
    // If all samples are new, the data was replaced.
    if (!series || isWhole || dataset.nNew === dataset.nSamples) {
      const samples = read(true);
      series ??= create(samples);
      recent = [];
      isRough = samples.x.length < RECENT_SAMPLES;
      // No usual width exists if all samples share one X; the present step is kept then.
      add(series, samples, fixedStep ?? usualWidth(samples.x) ?? series.options.step.x);
    } else if (dataset.nNew > 0) {
      const { start, step } = series.options;
      // Passes the start of the last column: with start 100, step 2 and 50 columns, 100 + 49 * 2 =
      // 198.
      add(series, read(false), step.x, start.x + (series.columnCount - 1) * step.x);
      const isKnownNow = isRough && dataset.nSamples >= RECENT_SAMPLES;
      // The nested call takes the branch above, which clears `isRough` and does not recurse.
      if (fixedStep === undefined && (isKnownNow || isFasterThanColumns(recent, step.x))) refresh(true);
    }
  }

  return {
    refresh,
    update() {
      throw new Error('update event not supported in streaming chart');
    },
    setPalette: (palette) => series?.configure({ palette }),
    dispose: () => series?.dispose(),
  };
}
