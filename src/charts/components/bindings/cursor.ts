/*
 * Connects a chart's cursors to refs for the mode, the theme, the result table and a shared X
 * position. In mode 'all', a pointer move only writes X to the shared ref; the watcher of each
 * chart bound to it then shows the nearest points, so the chart under the mouse takes the same
 * path as the others. In mode 'single' the chart's own cursor is used instead. A heatmap writes
 * the shared position without showing it.
 */
import { watch, type Ref } from 'vue';
import type { ChartXY } from '../../kit';
import type { CursorMode } from '../common/types';
import { chartOverlayColors } from '../themes/component-themes';

export function bindCursorMode(chart: ChartXY, mode: Readonly<Ref<CursorMode>>): () => void {
  // The initial mode is read before the immediate watch can replace it with 'none'. Each mode
  // except 'off' returns to it.
  const { cursorMode } = chart.options;
  return watch(mode, (wanted) => chart.configure({ cursorMode: wanted === 'off' ? 'none' : cursorMode }), {
    immediate: true,
  });
}

export function bindResultTable(
  chart: ChartXY,
  isResultTable: Readonly<Ref<boolean>>,
  isDark: Readonly<Ref<boolean>>,
): () => void {
  return watch(
    [isResultTable, isDark],
    () =>
      chart.cursor.configure({
        hasResultTable: isResultTable.value,
        tableBackground: chartOverlayColors.resultTable(isDark.value),
        tableBorder: null,
      }),
    { immediate: true },
  );
}

/** Links the cursors of all charts that share `cursorPositionX`. */
export function bindChartCursor(
  chart: ChartXY,
  cursorPositionX: Ref<number | null | undefined>,
  mode: Readonly<Ref<CursorMode>>,
  isResultTable: Readonly<Ref<boolean>>,
  isDark: Readonly<Ref<boolean>>,
  isTimeAxis = false,
): () => void {
  const shared = chart.addCursor();
  for (const cursor of [shared, chart.cursor]) cursor.configure({ hasAxisMarker: !isTimeAxis });

  function showShared(x: number | null | undefined): void {
    // Undefined leaves the shared cursor as it is, whereas null, or a mode other than 'all',
    // clears it.
    if (x === undefined) return;
    if (x === null || mode.value !== 'all') return shared.showAt([]);
    const points = chart.series
      .filter((series) => series.kind === 'line' && series.options.hasCursor && series.options.isVisible)
      .map((series) => (series.kind === 'line' ? series.nearestPoint({ x, y: 0 }) : undefined));
    shared.showAt(points.filter((point) => point !== undefined));
  }

  const stops = [
    watch(
      isDark,
      (dark) => {
        const style = { tableBackground: chartOverlayColors.resultTable(dark), tableBorder: null };
        for (const cursor of [shared, chart.cursor]) cursor.configure(style);
      },
      { immediate: true },
    ),
    watch(
      [mode, isResultTable],
      () => {
        if (mode.value === 'single') {
          chart.configure({ cursorMode: 'all' });
          chart.cursor.configure({ hasResultTable: isResultTable.value });
        } else {
          // The shared cursor replaces the chart's own cursor.
          chart.configure({ cursorMode: 'none' });
        }
      },
      { immediate: true },
    ),
    chart.on('pointerMove', ({ x }) => {
      if (mode.value === 'all') cursorPositionX.value = x;
    }),
    chart.on('pointerLeave', () => (cursorPositionX.value = null)),
    watch([cursorPositionX, mode], ([x]) => showShared(x), { immediate: true }),
  ];
  return () => stops.forEach((stop) => stop());
}

/** Moves the shared cursor of the other charts while the mouse is over a heatmap. */
export function trackHeatmapCursor(
  chart: ChartXY,
  cursorPositionX: Ref<number | null | undefined>,
  mode: Readonly<Ref<CursorMode>>,
): () => void {
  return chart.on('cursorChange', ({ points, pointer }) => {
    // The X of the pointer is passed on, not that of a point. Without points, null makes the other
    // cursors disappear.
    if (mode.value === 'all') cursorPositionX.value = points.length > 0 && pointer ? pointer.x : null;
  });
}

export function setHeatmapCursorFormat(chart: ChartXY, unit: string): void {
  chart.configure({
    formatPoint: ({ intensity }) => {
      // Points without an intensity get no text from here. With the unit 'dB', 1.234 becomes '1.23
      // dB', and an infinite value becomes 'NaN dB'.
      if (intensity === undefined) return undefined;
      const text = Number.isFinite(intensity) ? intensity.toFixed(2) : 'NaN';
      return unit ? `${text} ${unit}` : text;
    },
  });
}
