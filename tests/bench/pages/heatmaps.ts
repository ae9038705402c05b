// Runs in the page of the benchmark `heatmaps`.
import { ref } from 'vue';
import { createHeatmapSeries } from '../../../src/charts/components/heatmap/create-heatmap-series';
import { createHeatmapPalette } from '../../../src/charts/components/heatmap/palette';
import { SchemaDataSet } from '../../../src/charts/components/heatmap/schema-data-set';
import { sharedChartKit, type ChartXY } from '../../../src/charts/kit';
import { createSpectrumDashboard } from '../../../src/charts/dashboards/spectrum/create-spectrum-dashboard';

const frames: FrameRequestCallback[] = [];
window.requestAnimationFrame = (callback) => frames.push(callback);

/** Runs one display frame immediately, and waits until it is drawn. */
function passFrame(): void {
  for (const callback of frames.splice(0)) callback(performance.now());
  for (const canvas of document.querySelectorAll('canvas')) canvas.getContext('2d')!.getImageData(0, 0, 1, 1);
}

function addHeatmap(dataset: SchemaDataSet, values: string): ChartXY {
  const box = document.createElement('div');
  box.style.cssText = 'position:relative;width:1200px;height:800px';
  document.body.append(box);
  const chart = sharedChartKit().createChartXY(box);
  createHeatmapSeries(
    chart,
    dataset,
    { yStartStep: { start: 0, step: 1 } },
    [{ label: 'Beam 1', mapping: { x: 'x', values } }],
    ref(0),
    {},
    ref(createHeatmapPalette('viridis', { start: 0, end: 60 })),
    false,
    ref(true),
    true,
  );
  return chart;
}

/** Returns the milliseconds for adding and drawing each new column of a heatmap that has as many columns as rows. */
function measureColumns(size: number): number[] {
  const cells = Array.from({ length: 50 }, (_, shift) =>
    Float32Array.from(
      { length: size },
      (_, row) => 30 + 20 * Math.sin((row + shift) / 40) + ((row * 7919) % 97) / 20,
    ),
  );
  const dataset = new SchemaDataSet({ schema: { x: 'array', values: 'matrix' }, maxSamples: size });
  const chart = addHeatmap(dataset, 'values');
  let now = 0;
  chart.axisX.configure({ follow: 'clock', defaultInterval: () => ({ start: now - size * 1000, end: now }) });
  const add = () => {
    now += 1000;
    dataset.appendSample({ x: now, values: cells[(now / 1000) % cells.length] });
  };
  for (let column = 0; column < size; column++) add();
  passFrame();

  const times = Array.from({ length: 100 }, () => {
    const start = performance.now();
    add();
    passFrame();
    return performance.now() - start;
  });
  chart.dispose();
  chart.container.remove();
  return times;
}

const BINS = 1024;
const frequency = Float32Array.from({ length: BINS }, (_, bin) => 500 + bin);
const dashboard = createSpectrumDashboard();
let heatmap: ChartXY | undefined;

const spectra = Array.from({ length: 50 }, (_, shift) =>
  [0, 1, 2].map((beam) => frequency.map((_, bin) => 20 + beam + (((bin + shift) * 7919) % 97) / 20)),
);

/**
 * Adds a spectrum of three beams every `distance` ms. Returns the average number of milliseconds for each
 * spectrum.
 */
function addSpectra(from: number, count: number, distance: number): number {
  const start = performance.now();
  for (let index = 0; index < count; index++) {
    const amplitudes = spectra[index % spectra.length]!;
    dashboard.addData({ ts: from + index * distance, frequency, amplitudes });
    if (index === 1) heatmap ??= addHeatmap(dashboard.datasets.value!.heatMapDataset, 'amplitudeBeam1');
    if (index % 100 === 0) passFrame();
  }
  return (performance.now() - start) / count;
}

const page = { measureColumns, addSpectra };
export type HeatmapsPage = typeof page;
Object.assign(window, { page });
