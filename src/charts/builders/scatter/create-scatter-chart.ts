/*
 * Builds a scatter chart in a plane, with its drawing, data extremes and changeable options held
 * in a closure. `updateData` creates the chart on first use, widens the extremes, appends the
 * points and fits the axes to the extremes. A change of the chart's layout runs the same fit
 * again, since a linear fit depends on the sides of the plot. `dispose` and `reset` both forget
 * the extremes, so later data is fitted without regard to earlier points.
 */
import { sharedChartKit, type Axis, type ChartXY, type CustomTick, type LineSeries } from '../../kit';
import { Extremes } from '../common/extremes';
import { LEGEND_HEIGHT } from '../common/legend-above-plot';
import { findPageElement, showTitle } from '../common/page-element';
import type { ChartBuilderOptions } from '../common/types';
import { chartThemeDark, tickLabelFont } from '../../components/themes/page-themes';
import { addScatterLegend, isSinglePoint, MAX_SINGLE_POINTS, scatterColors, toColumns } from './points';
import { scaleAxesToData, type ScalingStrategy } from './scale-axes-to-data';

/**
 * Also the base of the 3D chart's options. The defaults differ: without a `scalingStrategy` this
 * chart uses "LinearScale", the 3D chart "None".
 */
export interface ScatterChartOptions extends ChartBuilderOptions {
  showLegend?: boolean;
  seriesLabel?: string;
  scalingStrategy?: ScalingStrategy;
  /** Marks the origin, and makes the axes always include 0. */
  showOrigin?: boolean;
}

/** [x, y], or [xs, ys] with lists of equal length. */
type ScatterPoints = readonly [number, number] | readonly [ArrayLike<number>, ArrayLike<number>];

interface Drawing {
  chart: ChartXY;
  origin: LineSeries;
  originToPoint: LineSeries;
  points: LineSeries;
  zeroLines: CustomTick[];
}

/**
 * Pixels, set on both axes and counted again in `fitAxes`. The two uses must agree, or the fit
 * assumes a plot of the wrong size.
 */
const AXIS_THICKNESS = 50;
const PADDING = 8;

/** Points in a plane, with a line from the origin to the newest point. */
export function createScatterChart(options: ScatterChartOptions) {
  const { chartId, chartTitle, xTitle = '', yTitle = '', legendTitle = '', showLegend = false } = options;
  const { seriesLabel = 'Series', limitMin, limitMax } = options;
  let { theme = chartThemeDark, scalingStrategy = 'LinearScale', showOrigin = false } = options;
  // The legend decides first: with both a legend and a title, the space is `LEGEND_HEIGHT`. A
  // title alone gives 0, and neither gives 8.
  const top = showLegend ? LEGEND_HEIGHT : chartTitle ? 0 : PADDING;
  let drawing: Drawing | undefined;
  let extremes = { x: new Extremes(), y: new Extremes() };

  function dispose(): void {
    drawing?.chart.dispose();
    extremes = { x: new Extremes(), y: new Extremes() };
  }

  function createChart(): void {
    // Clears the extremes before the new chart exists, so a layout change during its creation
    // finds no data to fit.
    dispose();
    drawing = draw(findPageElement(chartId));
  }

  function draw(element: HTMLElement): Drawing {
    const chart = sharedChartKit().createChartXY(element, { theme });
    chart.configure({
      padding: { left: PADDING, right: PADDING, top, bottom: chartTitle ? 0 : PADDING },
      background: null,
      plotBackground: null,
    });
    showTitle(chart, chartTitle);
    const zeroLines = [configureAxis(chart.axisX, xTitle), configureAxis(chart.axisY, yTitle)];

    const origin = chart.addLineSeries({
      name: 'Origin',
      stroke: null,
      pointSize: 9,
      hasCursor: false,
    });
    // One fixed sample is enough, as the mark does not depend on the data. `updateData` does not
    // touch it, so after a `reset` it returns only with a rebuild.
    if (showOrigin) origin.data.setSamples({ x: [0], y: [0] });
    const originToPoint = chart.addLineSeries({
      name: 'Origin to point',
      stroke: { color: scatterColors.originToPoint, width: 5 },
      hasCursor: false,
    });
    const points = chart.addLineSeries({
      name: seriesLabel,
      stroke: null,
      pointColor: scatterColors.points,
      pointSize: 3,
    });
    if (showLegend) addScatterLegend(chart, legendTitle);
    // Uses the local `chart`, because `drawing` may still be unset or hold the previous chart when
    // the event comes.
    chart.on('layoutChange', () => fitAxes(chart));
    const made = { chart, origin, originToPoint, points, zeroLines };
    showTheme(made);
    return made;
  }

  function showTheme({ chart, origin, zeroLines }: Drawing): void {
    chart.setTheme(theme);
    const color = scatterColors.origin(theme);
    origin.configure({ pointColor: color });
    for (const line of zeroLines) line.configure({ gridStroke: { color, width: 2 } });
  }

  function configureAxis(axis: Axis, title: string): CustomTick {
    axis.configure({ title, thickness: AXIS_THICKNESS, tickStyle: { labelSize: tickLabelFont.size } });
    return axis.addCustomTick({ value: 0, textColor: null });
  }

  function fitAxes(chart: ChartXY): void {
    const { x, y } = extremes;
    // Before the first data, and after a `reset`, there is nothing to fit and the axes keep their
    // interval.
    if (!x.isKnown || !y.isKnown) return;
    // Pixels outside the plot: 50 for the axis and 8 for the padding at one end. The other end is
    // added below, so the width taken is 66, and the height is 66 too if there is neither legend
    // nor title.
    const taken = AXIS_THICKNESS + PADDING;
    // Not awaited, as the promise of a linear fit resolves only after its waiting time. Data that
    // arrives in that time is fitted by a later call.
    void scaleAxesToData({
      chart,
      xRange: x,
      yRange: y,
      xAxisHeight: taken + top,
      yAxisWidth: taken + PADDING,
      scalingStrategy,
    });
  }

  return {
    createChart,
    dispose,

    updateData(added: ScatterPoints, drawLineToPoint = true): void {
      if (!drawing) createChart();
      const { chart, originToPoint, points } = drawing!;
      const [x, y] = toColumns(added) as [ArrayLike<number>, ArrayLike<number>];
      // Without this, an empty list would give the line an undefined end.
      if (x.length === 0) return;
      for (const [axis, values] of [['x', x] as const, ['y', y] as const]) {
        extremes[axis].widen(values);
        // For a first point (3, 4) the extremes become 0 to 3 and 0 to 4. Without the origin and
        // the line they would be just 3 and 4, with no width.
        if (showOrigin || drawLineToPoint) extremes[axis].widen([0]);
      }
      points.data.appendSamples({ x, y });
      // Lists are not cut when they are added, but their points count towards the limit once a
      // single point follows.
      if (isSinglePoint(added)) points.data.dropFirst(points.data.sampleCount - MAX_SINGLE_POINTS);
      // Two samples, the origin and the last point of the call; the earlier points of a list get
      // no line.
      const newest = { x: [0, x[x.length - 1]], y: [0, y[y.length - 1]] };
      if (drawLineToPoint) originToPoint.data.setSamples(newest);
      else originToPoint.data.clear();
      fitAxes(chart);
    },

    /** Removes everything that is drawn, including the origin. */
    reset(): void {
      if (!drawing) return;
      for (const series of [drawing.origin, drawing.originToPoint, drawing.points]) series.data.clear();
      extremes = { x: new Extremes(), y: new Extremes() };
    },

    /** Changes options. A different scaling or origin rebuilds the chart without its points. */
    updateHandler(changes: Partial<ScatterChartOptions>) {
      const isRebuilt = changes.scalingStrategy !== undefined || changes.showOrigin !== undefined;
      // Must precede `createChart`, which draws with these values. A theme alone only recolors the
      // existing chart and keeps its points.
      ({ theme = theme, scalingStrategy = scalingStrategy, showOrigin = showOrigin } = changes);
      if (isRebuilt) createChart();
      else if (drawing) showTheme(drawing);
      return {
        chartId,
        theme,
        chartTitle,
        xTitle,
        yTitle,
        seriesLabel,
        limitMax,
        limitMin,
        scalingStrategy,
      };
    },
  };
}
