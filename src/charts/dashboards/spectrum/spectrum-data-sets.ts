import type { ChartSeriesSpec, SeriesMapping } from '../../components/common/types';
import { SchemaDataSet } from '../../components/heatmap/schema-data-set';
import { createDataSet } from '../../kit';

function beamKeys(beamCount: number): string[] {
  return Array.from({ length: beamCount }, (_, beam) => `amplitudeBeam${beam + 1}`);
}

/** Returns the columns with the names that the data sets use for the beams. */
export function byBeam<Column>(columns: readonly Column[]): Record<string, Column> {
  return Object.fromEntries(beamKeys(columns.length).map((key, beam) => [key, columns[beam]!]));
}

export type SpectrumDataSets = ReturnType<typeof createSpectrumDataSets>;

export function createSpectrumDataSets(beamCount: number, maxSpectra: number) {
  const beams = byBeam(new Array(beamCount).fill(Float32Array));
  const spectrum = { frequency: Float32Array, ...beams };
  return {
    datasetContinuous: createDataSet(spectrum),
    datasetAvgLast60: createDataSet(spectrum),
    datasetAvgCumulative: createDataSet(spectrum),
    atTimeDataset: createDataSet(spectrum),
    atRangeDataset: createDataSet({ ts: Float64Array, ...beams }, { maxSamples: maxSpectra }),
    histogramDataset: createDataSet({ x: Float32Array, ...beams }),
    heatMapDataset: new SchemaDataSet({
      schema: { x: 'array', ...byBeam(new Array(beamCount).fill('matrix')) },
      maxSamples: maxSpectra,
    }),
  };
}

/** Creates the series that the charts draw from the data sets. */
export function createSpectrumSeries(beamCount: number) {
  const perBeam = (map: (key: string) => SeriesMapping, look?: Partial<ChartSeriesSpec>): ChartSeriesSpec[] =>
    beamKeys(beamCount).map((key, beam) => ({ label: `Beam ${beam + 1}`, mapping: map(key), ...look }));
  return {
    lineSeriesTop: perBeam((key) => ({ x: 'frequency', y: key })),
    heatmapSeries: perBeam((key) => ({ x: 'x', values: key })),
    sliceSeries: perBeam((key) => ({ x: key, y: 'frequency' })),
    timeSeries: perBeam((key) => ({ x: 'ts', y: key })),
    histogramSeries: perBeam((key) => ({ x: 'x', y: key }), { curvePreprocessing: 'steps', isFilled: true }),
  };
}
