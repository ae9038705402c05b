// Runs in the page of the benchmark `charts`. The chart kit and uPlot draw the same data on canvases of the same size.
import uPlot from 'uplot';
import {
  createDataSet,
  sharedChartKit,
  type ChartXY,
  type DataSet,
  type LineSeriesOptions,
} from '../../../src/charts/kit';

/**
 * Frames wait in this queue until `passFrame` runs them, so the benchmark decides when a chart
 * draws and the display rate does not limit the times. `push` returns the new length, which serves
 * as the request's handle.
 */
const frames: FrameRequestCallback[] = [];
window.requestAnimationFrame = (callback) => frames.push(callback);

/** Runs one display frame immediately. Returns the number of callbacks that were waiting for the frame. */
function passFrame(): number {
  // The queue is emptied before the callbacks run. A callback that requests another frame
  // therefore waits for the next `passFrame`, and a chart that keeps requesting frames cannot make
  // this loop endless.
  const callbacks = frames.splice(0);
  for (const callback of callbacks) callback(performance.now());
  return callbacks.length;
}

/** A canvas only records what to draw until its pixels are read. */
function finishDrawing(root: ParentNode): void {
  for (const canvas of root.querySelectorAll('canvas')) canvas.getContext('2d')!.getImageData(0, 0, 1, 1);
}

function addBox(width: number, height: number): HTMLElement {
  const box = document.createElement('div');
  box.style.cssText = `position:relative;width:${width}px;height:${height}px;overflow:hidden`;
  document.body.append(box);
  return box;
}

const colors = ['#2f7ed8', '#e4572e', '#3a9d5d', '#b0539e', '#e0a100', '#17a2b8', '#7a6ff0', '#8d6e4f'];

/**
 * The values follow from the arguments alone, so every run draws the same lines. The last term
 * adds a jitter from 0 to just below 1: index 1 gives 7919 % 97 = 62, so 62 / 97, about 0.64.
 * `series` moves each line up by 1, and `shift` changes its phase.
 */
function wave(count: number, series: number, shift: number): Float32Array {
  return Float32Array.from(
    { length: count },
    (_, index) => series + 3 * Math.sin(index / 500 + series + shift) + ((index * 7919) % 97) / 97,
  );
}

/**
 * Sorts the caller's array in place. For an even count it takes the upper of the two middle
 * values: 20 times give index 10. The list must not be empty.
 */
function median(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

/**
 * What `race` needs from a chart, so that one loop can drive both libraries. `show` may return a
 * promise because uPlot draws later than the call.
 */
interface Contender {
  root: HTMLElement;
  /** Replaces the chart's data, and draws the chart. */
  show(x: Float64Array, ys: Float32Array[]): void | Promise<void>;
  end(): void;
}

function kitChart(width: number, height: number, seriesCount: number): Contender {
  const root = addBox(width, height);
  // The names y0, y1 and so on link the columns, the series and the samples passed in `show`. All
  // three places must build them the same way.
  const keys = Array.from({ length: seriesCount }, (_, index) => `y${index}`);
  const data = createDataSet({
    x: Float64Array,
    ...Object.fromEntries(keys.map((key) => [key, Float32Array])),
  });
  const chart = sharedChartKit().createChartXY(root);
  keys.forEach((y, index) =>
    chart.addLineSeries({
      name: y,
      data,
      mapping: { x: 'x', y },
      stroke: { color: colors[index % colors.length]!, width: 1 },
    }),
  );

  return {
    root,
    show(x, ys) {
      data.setSamples({ x, ...Object.fromEntries(ys.map((y, index) => [`y${index}`, y])) });
      passFrame();
    },
    end: () => (chart.dispose(), root.remove()),
  };
}

function uPlotChart(width: number, height: number, seriesCount: number): Contender {
  const root = addBox(width, height);
  const series = Array.from({ length: seriesCount }, (_, index) => ({
    stroke: colors[index % colors.length]!,
    width: 1,
    points: { show: false },
  }));
  const options = { width, height, legend: { show: false }, cursor: { show: false } };
  // uPlot expects an entry for the x values before the lines, hence the empty object. Without
  // `time: false` it would treat the sample indexes as timestamps.
  const plot = new uPlot(
    { ...options, scales: { x: { time: false } }, series: [{}, ...series] },
    undefined,
    root,
  );
  return {
    root,
    async show(x, ys) {
      plot.setData([x, ...ys]);
      await Promise.resolve(); // uPlot draws in a microtask
    },
    end: () => (plot.destroy(), root.remove()),
  };
}

/**
 * Returns the milliseconds for a redraw with new data. Both libraries take turns, so that other programs slow
 * both of them down.
 */
async function race(size: { width: number; height: number; charts: number; series: number; points: number }) {
  const { width, height, charts, series, points } = size;
  const make = (create: typeof kitChart) =>
    Array.from({ length: charts }, () => create(width, height, series));
  const contenders = { kit: make(kitChart), uPlot: make(uPlotChart) };
  const x = Float64Array.from({ length: points }, (_, index) => index);
  const times = { kit: [] as number[], uPlot: [] as number[] };
  for (let round = 0; round < 24; round++) {
    // The data is made before the clock starts, and both libraries get the same arrays. The shift
    // grows each round, so no round repeats the previous picture.
    const ys = Array.from({ length: series }, (_, index) => wave(points, index, round / 10));
    for (const name of ['kit', 'uPlot'] as const) {
      const start = performance.now();
      for (const chart of contenders[name]) await chart.show(x, ys);
      for (const chart of contenders[name]) finishDrawing(chart.root);
      // The time covers all charts of one library together. The first four rounds only warm up,
      // which leaves 20 times for the median.
      if (round >= 4) times[name].push(performance.now() - start);
    }
  }
  for (const chart of [...contenders.kit, ...contenders.uPlot]) chart.end();
  return { kit: median(times.kit), uPlot: median(times.uPlot) };
}

/** Returns the milliseconds for loading a long line, and for zooming in on a thousandth of the line. */
async function raceLong(points: number) {
  const roots = { kit: addBox(1200, 800), uPlot: addBox(1200, 800) };
  const x = Float64Array.from({ length: points }, (_, index) => index);
  const y = Float64Array.from(wave(points, 0, 0));
  const data = createDataSet({ x: Float64Array, y: Float64Array });
  const chart = sharedChartKit().createChartXY(roots.kit);
  chart.addLineSeries({ data, stroke: { color: colors[0]!, width: 1 } });
  const plot = new uPlot(
    {
      width: 1200,
      height: 800,
      legend: { show: false },
      cursor: { show: false },
      scales: { x: { time: false } },
      series: [{}, { stroke: colors[0]!, width: 1, points: { show: false } }],
    },
    undefined,
    roots.uPlot,
  );
  const steps = {
    load: {
      // uPlot's `setData` also rescales the axes by default, so the kit fits both axes to do
      // comparable work.
      kit: () => (data.setSamples({ x, y }), chart.axisX.fit(), chart.axisY.fit()),
      uPlot: () => plot.setData([x, y]),
    },
    zoom: {
      // The window moves by 100 each round, so every zoom needs a new drawing. With 1,000,000
      // points, round 0 shows 500,000 to 501,000 and round 1 shows 500,100 to 501,100.
      kit: (start: number) => chart.axisX.setInterval({ start, end: start + points / 1000 }),
      uPlot: (start: number) => plot.setScale('x', { min: start, max: start + points / 1000 }),
    },
  };
  const times = { load: { kit: [], uPlot: [] }, zoom: { kit: [], uPlot: [] } } as Record<
    keyof typeof steps,
    Record<keyof typeof roots, number[]>
  >;
  // Loading must come first, because zooming works on the data it leaves in the charts.
  for (const step of ['load', 'zoom'] as const) {
    for (let round = 0; round < (step === 'load' ? 9 : 40); round++) {
      for (const name of ['kit', 'uPlot'] as const) {
        const start = performance.now();
        steps[step][name](points / 2 + round * 100);
        if (name === 'kit') passFrame();
        else await Promise.resolve();
        finishDrawing(roots[name]);
        if (round >= 2) times[step][name].push(performance.now() - start);
      }
    }
  }
  chart.dispose();
  plot.destroy();
  for (const root of Object.values(roots)) root.remove();
  const medians = ({ kit, uPlot }: { kit: number[]; uPlot: number[] }) => ({
    kit: median(kit),
    uPlot: median(uPlot),
  });
  return { load: medians(times.load), zoom: medians(times.zoom) };
}

/** Samples that fill a chart whose axes range from -1 to 1. */
const shapes = {
  // A dense line with x rising from -1 to just below 1. The wave adds up to 0.2 and the jitter up
  // to 0.15 around 0.6, so y stays between 0.25 and 0.95.
  noise: (index: number, count: number) => [
    (2 * index) / count - 1,
    0.6 + 0.2 * Math.sin(index / count / 0.05) + 0.3 * (((index * 7919) % 9973) / 9973 - 0.5),
  ],
  // A spiral of 300 radians, almost 48 turns. Its radius grows from 0.3 to about 0.9 with a ripple
  // of 0.02, so it stays inside the axes.
  track: (index: number, count: number) => {
    const turn = (index / count) * 300;
    const radius = 0.3 + (0.6 * index) / count + 0.02 * Math.sin(index);
    return [radius * Math.cos(turn), radius * Math.sin(turn)];
  },
  // Spreads points over a sphere with a radius of 0.75 to 0.85, seen along its height axis.
  // Consecutive points lie far apart, so x is not in order.
  scatter: (index: number) => {
    const height = 2 * ((index * 0.7548776662) % 1) - 1;
    const angle = 2 * Math.PI * ((index * 0.5698402909) % 1);
    const radius = (0.8 + 0.05 * Math.sin(index)) * Math.sqrt(1 - height * height);
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  },
};

interface Drawing {
  shape: keyof typeof shapes;
  points: number;
  look: Partial<LineSeriesOptions>;
  /** What is measured: redrawing everything, adding one point, or moving the mouse along the line. */
  step: 'redraw' | 'append' | 'move';
}

/** Returns the milliseconds for one step. */
function measure({ shape, points, look, step }: Drawing): number {
  const root = addBox(1200, 800);
  const chart = sharedChartKit().createChartXY(root);
  const samples = Array.from({ length: points }, (_, index) => shapes[shape](index, points));
  const columnsOf = (list: number[][]) => ({ x: list.map(([x]) => x!), y: list.map(([, y]) => y!) });
  const line = chart.addLineSeries(look);
  line.data.setSamples(columnsOf(samples));
  for (const axis of [chart.axisX, chart.axisY]) axis.setInterval({ start: -1, end: 1 });
  // Draws the first picture and empties the queue, so that its cost does not fall into the first
  // step.
  passFrame();
  const target = root.firstElementChild!;
  const steps = {
    // Each round lowers the start by 0.001. Round 0 repeats the interval already set, but it is
    // one of the three untimed rounds.
    redraw: (round: number) => chart.axisY.setInterval({ start: -1 - round / 1000, end: 1 }),
    append: (round: number) => line.data.appendSamples({ x: [round / 100], y: [round / 100] }),
    move(round: number) {
      // Round 13 reads the sample 13,000 places after the first third, so `move` needs more than
      // 19,500 points.
      const [x, y] = samples[Math.floor(points / 3) + round * 1000]!;
      target.dispatchEvent(new PointerEvent('pointermove', chart.toClient({ x: x!, y: y! })));
    },
  };
  const times: number[] = [];
  for (let round = 0; round < 14; round++) {
    const start = performance.now();
    steps[step](round);
    passFrame();
    finishDrawing(root);
    if (round >= 3) times.push(performance.now() - start);
  }
  chart.dispose();
  root.remove();
  return median(times);
}

/**
 * Kept between calls, because the benchmark starts, feeds, hides and ends the chart in separate
 * steps. `startLiveChart` must run before the others.
 */
let live: { chart: ChartXY; data: DataSet; root: HTMLElement } | undefined;

function startLiveChart(): void {
  const root = addBox(800, 300);
  const data = createDataSet({ x: Float64Array, y: Float32Array }, { maxSamples: 12_000 });
  const chart = sharedChartKit().createChartXY(root);
  chart.addLineSeries({ data, mapping: { x: 'x', y: 'y' } });
  live = { chart, data, root };
}

/** Adds data to the live chart second by second. Returns the number of frames that the chart requested. */
function feed(fromSecond: number, seconds: number, rate: number, secondsPerFrame: number): number {
  const x = new Float64Array(rate);
  const y = new Float32Array(rate);
  let drawn = 0;
  for (let second = fromSecond; second < fromSecond + seconds; second++) {
    for (let index = 0; index < rate; index++) {
      // The x values are milliseconds: second 3 at a rate of 4 gives 3000, 3250, 3500 and 3750.
      x[index] = second * 1000 + (index * 1000) / rate;
      y[index] = Math.sin(x[index]! / 5000);
    }
    live!.data.appendSamples({ x, y });
    // The test uses the absolute second, so the rhythm continues over several calls. With 5
    // seconds per frame, feeding seconds 5 to 14 passes a frame after 5 and after 10.
    if (second % secondsPerFrame === 0) drawn += passFrame();
  }
  return drawn;
}

const page = {
  race,
  raceLong,
  measure,
  startLiveChart,
  feed,
  // Only hides the box. The chart and its data stay, so `feed` can go on and count the frames
  // requested while hidden.
  hideLiveChart: () => (live!.root.style.display = 'none'),
  endLiveChart: () => (live!.chart.dispose(), live!.root.remove()),
};
export type ChartsPage = typeof page;
Object.assign(window, { page });
