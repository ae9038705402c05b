import type { HeatmapSeries } from '../../kit';
import {
  MAX_SCROLLING_COLUMNS,
  placeAtFixedStep,
  placeOneByOne,
  usualDistance,
  type Samples,
} from './scrolling-columns';
import type { HeatmapGrid, HeatmapGridInput } from './types';

/** Grows at its right end by what is new in the data set. */
export function createScrollingGrid(input: HeatmapGridInput): HeatmapGrid {
  const { chart, dataset, rowsFrom } = input;
  const { fixedTimestep, gapIndices } = input.config;
  const fixedStep = gapIndices ? undefined : fixedTimestep;
  const place = fixedStep === undefined ? placeOneByOne : placeAtFixedStep;
  let series: HeatmapSeries | undefined;

  function read(isWhole: boolean): Samples {
    const { data } = isWhole ? dataset.readBack() : dataset.readBackNew();
    const { x, values } = input.mapping();
    return { x: data[x], columns: data[values] } as Samples;
  }

  function create({ columns }: Samples): HeatmapSeries {
    return chart.addHeatmap({
      ...input.look(),
      rows: columns[0]!.length,
      maxColumns: MAX_SCROLLING_COLUMNS,
    });
  }

  function add(grid: HeatmapSeries, samples: Samples, width: number, last?: number): void {
    const { start, columns } = place(samples, width, last);
    if (start === undefined) {
      grid.appendColumns(columns);
    } else {
      grid.setColumns(columns);
      const dropped = columns.length - grid.columnCount;
      grid.configure({
        start: { x: start + dropped * width, y: rowsFrom.start },
        step: { x: width, y: rowsFrom.step },
      });
    }
    if (fixedStep === undefined) spread(grid, samples.x[samples.x.length - 1]!);
  }

  /** The columns take the mean distance of the samples, so that the last one stands where the newest sample does. */
  function spread(grid: HeatmapSeries, newest: number): void {
    if (grid.columnCount < 2) return;
    const width = (newest - grid.options.start.x) / (grid.columnCount - 1);
    grid.configure({ step: { x: width, y: rowsFrom.step } });
  }

  return {
    refresh(isWhole = false) {
      if (dataset.nSamples < (series ? 1 : 2)) return;
      // When everything is new, the data were replaced.
      if (!series || isWhole || dataset.nNew === dataset.nSamples) {
        const samples = read(true);
        series ??= create(samples);
        add(series, samples, fixedStep ?? usualDistance(samples.x) ?? series.options.step.x);
      } else if (dataset.nNew > 0) {
        const { start, step } = series.options;
        add(series, read(false), step.x, start.x + (series.columnCount - 1) * step.x);
      }
    },
    update() {
      throw new Error('update event not supported in streaming chart');
    },
    setPalette: (palette) => series?.configure({ palette }),
    dispose: () => series?.dispose(),
  };
}
