import { watch, type Ref } from 'vue';
import type { ChartSeriesSpec } from '../common/types';
import type { ChartXY, HeatmapPalette } from '../../kit';
import type { SchemaDataSet } from './schema-data-set';
import { createScrollingGrid } from './scrolling-grid';
import { createGappedGrid, createStaticGrid } from './still-grids';
import type { HeatmapConfig, HeatmapGridInput, HeatmapMapping } from './types';

/**
 * Draws one of the series as a heatmap and updates it with the data. There are three kinds: a live heatmap that grows at
 * the end of a scrolling time axis, recorded data with gaps, and recorded data without gaps.
 */
export function createHeatmapSeries(
  chart: ChartXY,
  dataset: SchemaDataSet,
  config: HeatmapConfig,
  series: readonly ChartSeriesSpec[],
  seriesIndex: Readonly<Ref<number>>,
  value: { title?: string },
  palette: Readonly<Ref<HeatmapPalette>>,
  disableInteractions: boolean,
  isMaskEnabled: Readonly<Ref<boolean>>,
  isStreaming = false,
  yScale = 1,
): { dispose(): void } {
  const { start, step } = config.yStartStep;
  const input: HeatmapGridInput = {
    chart,
    dataset,
    config,
    rowsFrom: { start: start * yScale, step: step * yScale },
    mapping: () => series[seriesIndex.value].mapping as HeatmapMapping,
    isMaskEnabled: () => isMaskEnabled.value,
    style: () => ({
      name: value.title ?? '',
      palette: palette.value,
      keepsPeaks: config.keepsPeaks ?? false,
      hasCursor: !disableInteractions,
    }),
  };
  const create = isStreaming ? createScrollingGrid : config.gapIndices ? createGappedGrid : createStaticGrid;
  const grid = create(input);

  const stops = [
    dataset.on('change', () => grid.refresh()),
    dataset.on('update', () => grid.update()),
    watch(seriesIndex, () => grid.refresh(true)),
    watch(palette, (changed) => grid.setPalette(changed)),
    watch(isMaskEnabled, (isEnabled) => {
      if (isStreaming && isEnabled) throw new Error('mask not implemented for streaming charts');
      grid.refresh();
    }),
  ];
  grid.refresh();

  return {
    dispose() {
      for (const stop of stops) stop();
      grid.dispose();
    },
  };
}
