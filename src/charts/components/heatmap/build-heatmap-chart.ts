/*
 * Builds a heatmap chart and connects it to the values and events of its component. The chart and
 * its axes come first, then the heatmap and, given a second dataset, the lines that share its mask
 * setting. After that the axes are set up and the intervals, markers and cursors are bound to the
 * shared refs. The functions that undo these steps are collected in `stops`, which must run before
 * the chart is disposed.
 */
import { toRef, type Ref, type ShallowRef } from 'vue';
import { bindAxisInterval } from '../bindings/axis-interval';
import { setupChartAxis } from '../bindings/axis-setup';
import { bindChartClicks, trackAxisSize, type ClickCallbacks } from '../bindings/chart-events';
import { bindCursorMode, setHeatmapCursorFormat, trackHeatmapCursor } from '../bindings/cursor';
import { bindCursorTimestamp, type CursorTimestampLabel } from '../bindings/cursor-timestamp';
import { addZCellTick } from '../bindings/ticks';
import type { BuiltChart } from '../common/built-chart';
import { createChartXY } from '../common/create-chart-xy';
import type { ChartProps, KeyedSeriesSpec, SeriesKey } from '../common/types';
import type { ChartXY, DataSet, HeatmapPalette } from '../../kit';
import { bindIntervalX, bindMarkers, showTicks, type LineChartValues } from '../line/build-line-chart';
import { createLineSeries } from '../line/create-line-series';
import { createHeatmapSeries } from './create-heatmap-series';
import type { SchemaDataSet } from './schema-data-set';
import type { HeatmapConfig } from './types';

/** The values of a heatmap chart that the user and the parent can change. */
interface HeatmapChartValues extends Omit<LineChartValues, 'showStatistics'> {
  /**
   * Position in the list of heatmap series of the one that is drawn.
   */
  seriesIndex: Ref<number>;
}

interface HeatmapChartProps extends Required<Omit<ChartProps, 'layout' | 'headerConfig'>> {
  dataset: SchemaDataSet;
  /**
   * Without it the chart has no lines.
   */
  datasetLine?: DataSet;
  config: HeatmapConfig;
  value?: { title?: string; unit?: string };
  isZCell: boolean;
}

interface HeatmapChartSeries {
  heatmap: readonly KeyedSeriesSpec[];
  lines: readonly KeyedSeriesSpec[];
}

/** Values and events that the chart passes to its component. */
interface HeatmapChartOutputs {
  label: CursorTimestampLabel;
  yAxisWidth: Ref<number>;
  clicks: ClickCallbacks;
}

interface HeatmapChartParts {
  element: Readonly<ShallowRef<HTMLElement | null>>;
  props: Readonly<HeatmapChartProps>;
  series: HeatmapChartSeries;
  palette: Readonly<Ref<HeatmapPalette>>;
  values: HeatmapChartValues;
  outputs: HeatmapChartOutputs;
}

interface BuiltHeatmapChart extends BuiltChart {
  /**
   * Undefined if the chart has no line dataset, so callers must check it.
   */
  toggleLine?: (key: SeriesKey) => void;
}

export function buildHeatmapChart(parts: HeatmapChartParts): BuiltHeatmapChart {
  const { element, props, series, palette, values, outputs } = parts;
  // A template ref is null until the component is mounted, so this must not be called during
  // setup.
  if (!element.value) throw new Error('no chart div');
  // Destructuring reads these props once. A later change of, for example, the strategy does not
  // reach the chart through these variables.
  const { isDark, xAxisStrategy, disableInteractions, value = {}, config } = props;
  const chart = createChartXY(element.value, isDark, xAxisStrategy, disableInteractions);
  const { axisX, axisY } = chart;
  const { scale } = props.yAxis;

  const heatmap = createHeatmapSeries(
    chart,
    props.dataset,
    config,
    series.heatmap,
    values.seriesIndex,
    value,
    palette,
    disableInteractions,
    values.isMaskEnabled,
    xAxisStrategy.strategy === 'scrolling',
    scale,
  );
  // Undefined without a line dataset, which the entries for `stops` and `toggleLine` below allow
  // for.
  const lines =
    props.datasetLine &&
    createLineSeries(chart, props.datasetLine, series.lines, true, true, values.isMaskEnabled);
  setHeatmapCursorFormat(chart, value.unit ?? '');

  // The series are released first, before the bindings of the chart they belong to. `toRef` passes
  // on the cursor mode and the axis settings as live refs, unlike the values destructured above.
  // The empty function stands in for absent lines, so that every entry can be called.
  const stops = [
    heatmap.dispose,
    lines?.dispose ?? (() => {}),
    bindCursorMode(chart, toRef(props, 'cursorMode')),
    setupChartAxis(axisX, toRef(props, 'xAxis')),
    setupChartAxis(axisY, toRef(props, 'yAxis')),
    bindChartClicks(chart, outputs.clicks),
  ];
  // Takes the same start, step and scale as the heatmap, so that the tick matches its first row.
  if (props.isZCell) addZCellTick(axisY, config.yStartStep, scale);
  showTicks(chart, xAxisStrategy);
  stops.push(
    bindIntervalX(axisX, props, values),
    bindAxisInterval(axisY, values.yRange),
    // On the colors of a heatmap, the markers of the dark theme are easier to see, in the light theme too.
    ...bindMarkers(chart, () => true, xAxisStrategy, values),
    ...bindCursors(chart, parts),
  );
  trackAxisSize(chart, outputs.yAxisWidth);
  return { chart, toggleLine: lines?.toggleLine, stops };
}

/**
 * Binds the cursor to the shared position and, on time axes, to a label. Returns the functions
 * that undo it, possibly none.
 */
function bindCursors(chart: ChartXY, { element, props, values, outputs }: HeatmapChartParts): (() => void)[] {
  const { cursorPositionX } = values;
  const mode = toRef(props, 'cursorMode');
  const stops: (() => void)[] = [];
  // Checked only while building: if the position is undefined then, this chart does not track it
  // later either.
  if (cursorPositionX.value !== undefined) stops.push(trackHeatmapCursor(chart, cursorPositionX, mode));
  // An axis of plain numbers has no time to show.
  if (props.xAxisStrategy.strategy !== 'none') {
    stops.push(bindCursorTimestamp(chart, element, cursorPositionX, mode, outputs.label));
  }
  return stops;
}
