/*
 * Assembles a line chart in an element and connects its lines, axes, ticks, markers, cursors,
 * clicks and statistics to reactive state. Values that the user and the parent share come in as
 * refs in `values`, and results for the component leave through `outputs`. The axis strategies are
 * read once during the build and decide which bindings are made, while options passed as refs or
 * getters stay live. The functions that end the bindings are collected in `stops` and returned
 * with the chart, so the caller has to run them when it gives the chart up.
 */
import { toRef, type Ref, type ShallowRef } from 'vue';
import { bindAxisInterval, bindScrollingAxis } from '../bindings/axis-interval';
import { setupChartAxis } from '../bindings/axis-setup';
import { bindChartClicks, trackAxisSize, type ClickCallbacks } from '../bindings/chart-events';
import { bindChartCursor, bindCursorMode, bindResultTable } from '../bindings/cursor';
import { bindCursorTimestamp, type CursorTimestampLabel } from '../bindings/cursor-timestamp';
import { bindBand, bindConstantLine, bindScrollingConstantLine } from '../bindings/markers';
import { setCategoryTicks, setDateTimeTicks, setScrollingTimeTicks } from '../bindings/ticks';
import type { BuiltChart } from '../common/built-chart';
import { createChartXY } from '../common/create-chart-xy';
import type { ChartProps, KeyedSeriesSpec, SeriesKey, XAxisStrategy, YAxisStrategy } from '../common/types';
import type { Axis, ChartXY, DataSet, ValueInterval } from '../../kit';
import { createSeriesStatistics, type SeriesStatistics } from '../statistics/create-series-statistics';
import { createLineSeries } from './create-line-series';

/**
 * Kept apart from the other values so that `bindMarkers` can be called without ranges, cursor or
 * statistics.
 */
interface MarkerValues {
  xLineValue: Ref<number | null | undefined>;
  xLineScrollingOffset: Ref<number | undefined>;
  yLineValue: Ref<number | null | undefined>;
  xBandValue: Ref<ValueInterval | undefined>;
}

/** The values of a line chart that the user and the parent can change. A feature whose value is unset is not used. */
export interface LineChartValues extends MarkerValues {
  xRange: Ref<ValueInterval | undefined>;
  yRange: Ref<ValueInterval | undefined>;
  xInterval: Ref<number>;
  /**
   * Undefined when the chart is built means that no chart cursor is bound. Null still counts as in
   * use, so a cursor without a position can get one later.
   */
  cursorPositionX: Ref<number | null | undefined>;
  showStatistics: Ref<boolean>;
  isMaskEnabled: Ref<boolean>;
}

/**
 * `Required` makes the caller resolve optional props first, so the builder needs no defaults of
 * its own.
 */
interface LineChartProps extends Required<Omit<ChartProps, 'layout' | 'headerConfig'>> {
  dataset: DataSet;
  isLinePoints: boolean;
  isResultTable: boolean;
  yAxisStrategy: YAxisStrategy;
  useYAxisStatistics: boolean;
}

/** Values and events that the chart passes to its component. */
interface LineChartOutputs {
  label: CursorTimestampLabel;
  statistics: Ref<SeriesStatistics[]>;
  yAxisWidth: Ref<number>;
  clicks: ClickCallbacks;
}

/**
 * The element is a ref that can still be null, so the build has to wait until the component is
 * mounted.
 */
interface LineChartParts {
  element: Readonly<ShallowRef<HTMLElement | null>>;
  props: Readonly<LineChartProps>;
  series: Readonly<Ref<readonly KeyedSeriesSpec[]>>;
  values: LineChartValues;
  outputs: LineChartOutputs;
}

interface BuiltLineChart extends BuiltChart {
  toggleLine(key: SeriesKey): void;
}

/**
 * Builds the chart in one pass and hands over its stop functions. Call it after mounting, because
 * it throws without an element. Another X or Y strategy needs a new build, as the choice of
 * bindings is not repeated.
 */
export function buildLineChart(parts: LineChartParts): BuiltLineChart {
  const { element, props, series, values, outputs } = parts;
  if (!element.value) throw new Error('no chart div');
  // Destructuring takes a snapshot: these four constants keep the values they have now. Whatever
  // must follow later changes is read through `toRef` or a getter instead.
  const { isDark, xAxisStrategy, yAxisStrategy, disableInteractions } = props;
  const chart = createChartXY(element.value, isDark, xAxisStrategy, disableInteractions);
  const { axisX, axisY } = chart;
  const mode = toRef(props, 'cursorMode');

  // The series list and the mask switch are passed as refs, so the lines follow them without a new
  // chart. The data set, the points option and the interaction option are passed as plain values.
  const lines = createLineSeries(
    chart,
    props.dataset,
    series,
    props.isLinePoints,
    disableInteractions,
    values.isMaskEnabled,
  );
  // The first entry empties the statistics output, because disposing the statistics leaves the
  // last rows in that ref.
  const stops = [
    () => void (outputs.statistics.value = []),
    lines.dispose,
    bindCursorMode(chart, mode),
    setupChartAxis(axisX, toRef(props, 'xAxis')),
    setupChartAxis(axisY, toRef(props, 'yAxis')),
    bindChartClicks(chart, outputs.clicks),
  ];

  showTicks(chart, xAxisStrategy, yAxisStrategy);
  stops.push(bindIntervalX(axisX, props, values));
  // A category axis takes its ticks from a list of names, so `yRange` is not connected to it.
  if (yAxisStrategy.strategy !== 'category') stops.push(bindAxisInterval(axisY, values.yRange));
  // The theme goes in as a getter, so the markers can ask for the current value and not the one at
  // build time.
  stops.push(...bindMarkers(chart, () => props.isDark, xAxisStrategy, values), ...bindCursors(chart, parts));

  trackAxisSize(chart, outputs.yAxisWidth);
  // Computes at once if statistics are shown, so it comes after the axes have been bound. The
  // direction is a getter too, which lets a change switch between X and Y without a rebuild.
  const statistics = createSeriesStatistics(
    chart,
    toRef(props, 'dataset'),
    series,
    values.showStatistics,
    outputs.statistics,
    () => props.useYAxisStatistics,
  );
  stops.push(statistics.dispose);
  return { chart, toggleLine: lines.toggleLine, stops };
}

/**
 * An X strategy other than these two leaves the ticks of the X axis untouched. The Y strategy is
 * optional, so a caller without one can use this as well.
 */
export function showTicks({ axisX, axisY }: ChartXY, x: XAxisStrategy, y?: YAxisStrategy): void {
  if (x.strategy === 'dateTime') {
    setDateTimeTicks(axisX, x.origin, x.locale, x.showInUTC, x.showGreatTicks, x.hour12);
  } else if (x.strategy === 'scrolling') {
    setScrollingTimeTicks(axisX, x.origin, x.tickFormat);
  }
  if (y?.strategy === 'category') setCategoryTicks(axisY, y.enumArray);
}

/**
 * Picks the source of the visible X interval once. On a scrolling axis `xInterval` is used and
 * `xRange` is ignored; on the others it is the reverse.
 */
export function bindIntervalX(
  axisX: Axis,
  props: Pick<LineChartProps, 'xAxisStrategy' | 'pauseScrolling'>,
  { xInterval, xRange }: Pick<LineChartValues, 'xInterval' | 'xRange'>,
): () => void {
  const { strategy, offset } = props.xAxisStrategy;
  return strategy === 'scrolling'
    ? bindScrollingAxis(axisX, xInterval, toRef(props, 'pauseScrolling'), offset)
    : bindAxisInterval(axisX, xRange);
}

/**
 * Returns three stop functions in both cases. A scrolling axis gets the offset for its X line in
 * addition to the value, since its interval moves on.
 */
export function bindMarkers(
  chart: ChartXY,
  isDark: () => boolean,
  { strategy }: XAxisStrategy,
  { xBandValue, xLineValue, xLineScrollingOffset, yLineValue }: MarkerValues,
): (() => void)[] {
  return [
    bindBand(chart.axisX, xBandValue, isDark),
    strategy === 'scrolling'
      ? bindScrollingConstantLine(chart, xLineScrollingOffset, xLineValue, isDark)
      : bindConstantLine(chart.axisX, xLineValue, isDark),
    bindConstantLine(chart.axisY, yLineValue, isDark),
  ];
}

function bindCursors(chart: ChartXY, { element, props, values, outputs }: LineChartParts): (() => void)[] {
  const { cursorPositionX } = values;
  const mode = toRef(props, 'cursorMode');
  const isResultTable = toRef(props, 'isResultTable');
  const isDark = toRef(props, 'isDark');
  const isTimeAxis = props.xAxisStrategy.strategy !== 'none';
  // Decided once: a position that is undefined now leads to the result table binding, even if the
  // ref gets a value later.
  const stops = [
    cursorPositionX.value === undefined
      ? bindResultTable(chart, isResultTable, isDark)
      : bindChartCursor(chart, cursorPositionX, mode, isResultTable, isDark, isTimeAxis),
  ];
  // A timestamp label needs dates along X, so the strategy `none` gets no such binding.
  if (isTimeAxis) stops.push(bindCursorTimestamp(chart, element, cursorPositionX, mode, outputs.label));
  return stops;
}
