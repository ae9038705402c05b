/*
 * Builds a 3D scatter chart whose state lives in a closure: the current drawing, the extremes of
 * the data and the options that can change later. `updateData` creates the chart if there is none,
 * converts the points to the chart's coordinates, widens the extremes, fills the series and then
 * fits the axes. The extremes must be widened before the origin lines and the axes, because both
 * take their length from them. They also survive a rebuild, while the points do not.
 */
import { sharedChartKit, type Axis3D, type Chart3D, type CustomTick3D, type Series3D } from '../../kit';
import { Extremes } from '../common/extremes';
import { findPageElement, showTitle } from '../common/page-element';
import { chartThemeDark } from '../../components/themes/page-themes';
import type { ScatterChartOptions } from './create-scatter-chart';
import { addScatterLegend, isSinglePoint, MAX_SINGLE_POINTS, scatterColors, toColumns } from './points';
import { symmetricInterval } from './scale-axes-to-data';

interface ScatterChart3DOptions extends ScatterChartOptions {
  zTitle?: string;
}

type List = ArrayLike<number>;

/** [x, y, z], or [xs, ys, zs] with lists of equal length. */
type ScatterPoints3D = readonly [number, number, number] | readonly [List, List, List];

/**
 * A chart with the series and ticks that belong to it. They are replaced together, so a rebuild
 * leaves no reference to a series of the old chart.
 */
interface Drawing {
  chart: Chart3D;
  origin: Series3D;
  originToPoint: Series3D;
  points: Series3D;
  zeroLines: CustomTick3D[];
}

/**
 * Returns a new array, so the caller's lists keep their values.
 */
function negated(values: List): Float64Array {
  const result = new Float64Array(values.length);
  for (let index = 0; index < values.length; index++) result[index] = -values[index];
  return result;
}

/**
 * Points in space, with a line from the origin to the newest point. A point (x, y, z) is drawn at (-x, z, -y), because
 * the second axis of the chart points up. The labels show x, y and z.
 */
export function createScatterChart3D(options: ScatterChart3DOptions) {
  const { chartId, chartTitle, xTitle = '', yTitle = '', zTitle = '', legendTitle = '' } = options;
  const { showLegend = false, seriesLabel = 'Series', limitMin, limitMax } = options;
  // These three can be changed by `updateHandler`; the options above are fixed at creation. With
  // "None", `fitAxes` leaves the axes alone.
  let { theme = chartThemeDark, scalingStrategy = 'None', showOrigin = false } = options;
  let drawing: Drawing | undefined;
  /** Extremes in the chart's coordinates. Removing points does not reset them, so the axes never shrink. */
  const extremes = { x: new Extremes(), y: new Extremes(), z: new Extremes() };

  function dispose(): void {
    drawing?.chart.dispose();
  }

  function createChart(): void {
    dispose();
    drawing = draw(findPageElement(chartId));
  }

  function draw(element: HTMLElement): Drawing {
    const chart = sharedChartKit().createChart3D(element, { theme });
    chart.configure({ padding: { right: 24, top: chartTitle ? 0 : 6, bottom: 0 }, background: null });
    showTitle(chart, chartTitle);
    // The titles follow the swapped axes: the chart's Y axis carries the title of z, and its Z
    // axis the title of y. The sign is -1 where the stored values are negated.
    const zeroLines = [
      configureAxis(chart.axisX, xTitle, -1),
      configureAxis(chart.axisY, zTitle, 1),
      configureAxis(chart.axisZ, yTitle, -1),
    ];

    const origin = chart.addSeries({ name: 'Origin', pointColor: null });
    const originToPoint = chart.addSeries({
      name: 'Origin to point',
      stroke: { color: scatterColors.originToPoint, width: 5 },
      pointColor: null,
    });
    const points = chart.addSeries({ name: seriesLabel, pointColor: scatterColors.points, pointSize: 20 });
    if (showLegend) addScatterLegend(chart, legendTitle);
    const made = { chart, origin, originToPoint, points, zeroLines };
    // Takes the new drawing as an argument, because `drawing` is assigned only after `draw`
    // returns.
    showTheme(made);
    return made;
  }

  function showTheme({ chart, origin, zeroLines }: Drawing): void {
    chart.setTheme(theme);
    const color = scatterColors.origin(theme);
    origin.configure({ stroke: { color, width: 7 } });
    for (const line of zeroLines) line.configure({ gridStroke: { color, width: 2 } });
  }

  // Undoes the negation in the labels: x = 2 is stored as -2, and the sign -1 turns it back into
  // "2.0". The tick at 0 becomes the zero line, which gets its color in `showTheme`.
  function configureAxis(axis: Axis3D, title: string, sign: 1 | -1): CustomTick3D {
    axis.configure({ title, format: (value) => (sign * value).toFixed(1) });
    return axis.addCustomTick({ value: 0 });
  }

  /** Draws three lines that cross at the origin, each as long as the data is wide. */
  function drawOrigin({ data }: Series3D): void {
    if (!showOrigin) return data.clear();
    // The samples form one connected line: from e to -e on the first axis, back to 0, then the
    // same on the second and third. Without the stops at 0, diagonals would join the ends of the
    // axes.
    const { end: e } = symmetricInterval(Object.values(extremes));
    data.setSamples({
      x: [e, -e, 0, 0, 0, 0, 0, 0],
      y: [0, 0, 0, e, -e, 0, 0, 0],
      z: [0, 0, 0, 0, 0, 0, e, -e],
    });
  }

  function fitAxes({ axisX, axisY, axisZ }: Chart3D): void {
    const ranges = Object.values(extremes);
    if (!ranges.every(({ isKnown }) => isKnown) || scalingStrategy === 'None') return;
    // Ranges of -5 to 1, 0 to 3 and -2 to 2 give -5 to 5 on all three axes.
    if (scalingStrategy === 'SameMaxMin') {
      for (const axis of [axisX, axisY, axisZ]) axis.setInterval(symmetricInterval(ranges));
    } else if (scalingStrategy === 'LinearScale') {
      console.warn('LinearScale not implemented for 3D scatter chart');
    } else {
      console.warn('Unknown scaling strategy');
    }
  }

  return {
    createChart,
    dispose,

    updateData(added: ScatterPoints3D, drawLineToPoint = true): void {
      if (!drawing) createChart();
      const { chart, origin, originToPoint, points } = drawing!;
      const [xs, ys, zs] = toColumns(added) as [List, List, List];
      // An empty list has no newest point, and the lines below would read an undefined value. What
      // is drawn stays as it was.
      if (xs.length === 0) return;
      // The point (1, 2, 3) becomes (-1, 3, -2).
      const columns = { x: negated(xs), y: zs, z: negated(ys) };
      for (const key of ['x', 'y', 'z'] as const) {
        extremes[key].widen(columns[key]);
        // The lines start at the origin, so 0 has to lie within the extremes even if the data is
        // far from it.
        if (showOrigin || drawLineToPoint) extremes[key].widen([0]);
      }
      points.data.appendSamples(columns);
      // Only a single point triggers the limit, so a list of any length is kept whole when it is
      // added. The count includes earlier lists: one point after a list of 60,000 drops the first
      // 10,001.
      if (isSinglePoint(added)) points.data.dropFirst(points.data.sampleCount - MAX_SINGLE_POINTS);
      const newest = (values: List) => [0, values[values.length - 1]];
      if (drawLineToPoint) {
        originToPoint.data.setSamples({
          x: newest(columns.x),
          y: newest(columns.y),
          z: newest(columns.z),
        });
      } else {
        // Otherwise the line of an earlier call would still point at a point that is no longer the
        // newest.
        originToPoint.data.clear();
      }
      drawOrigin(origin);
      fitAxes(chart);
    },

    /** Removes the points. The lines through the origin stay. */
    reset(): void {
      drawing?.originToPoint.data.clear();
      drawing?.points.data.clear();
    },

    /** Changes options. A different scaling or origin rebuilds the chart without its points. */
    updateHandler(changes: Partial<ScatterChart3DOptions>) {
      // Tests whether a value is given, not whether it differs, so passing the current strategy
      // also rebuilds the chart.
      const isRebuilt = changes.scalingStrategy !== undefined || changes.showOrigin !== undefined;
      // An option left undefined keeps its current value. The assignment comes before the rebuild,
      // because `draw` and `showTheme` read these variables.
      ({ theme = theme, scalingStrategy = scalingStrategy, showOrigin = showOrigin } = changes);
      if (isRebuilt) createChart();
      else if (drawing) showTheme(drawing);
      return {
        chartId,
        theme,
        chartTitle,
        xTitle,
        yTitle,
        zTitle,
        legendTitle,
        seriesLabel,
        limitMax,
        limitMin,
      };
    },
  };
}
