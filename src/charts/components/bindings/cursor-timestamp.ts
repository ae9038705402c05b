/*
 * Shows the cursor's time in a label outside the chart, with the cursor's own axis marker switched
 * off meanwhile. A cursor event or a change of the shared position sets the text at once, and an
 * animation frame then sets the position. The returned function cancels a waiting frame, ends the
 * listeners and puts the marker setting back.
 */
import { watch, type Ref } from 'vue';
import type { ChartXY } from '../../kit';
import type { CursorMode } from '../common/types';

export interface CursorTimestampLabel {
  text: Ref<string | null>;
  /** Pixels from the container's upper left corner. */
  x: Ref<number>;
  y: Ref<number>;
}

/** Writes the time at the cursor, and its position on the X axis, to the label of `ChartCursorTimestamp`. */
export function bindCursorTimestamp(
  chart: ChartXY,
  container: Readonly<Ref<HTMLElement | null>>,
  cursorPositionX: Readonly<Ref<number | null | undefined>>,
  mode: Readonly<Ref<CursorMode>>,
  label: CursorTimestampLabel,
): () => void {
  const { hasAxisMarker } = chart.cursor.options;
  chart.cursor.configure({ hasAxisMarker: false });
  let shown: number | null = null;
  let frame: number | undefined;

  function place(): void {
    frame = undefined;
    if (shown === null || !container.value) return;
    const { clientX, clientY } = chart.toClient({ x: shown, y: chart.axisY.interval.start });
    const { left, top } = container.value.getBoundingClientRect();
    label.x.value = clientX - left;
    label.y.value = clientY - top;
  }

  function show(x: number | null): void {
    shown = x;
    label.text.value = x === null ? null : chart.axisX.formatValue(x);
    // Calls before the frame share one request. `place` reads `shown` when it runs, so the label
    // goes to the latest X.
    if (x !== null) frame ??= requestAnimationFrame(place);
  }

  const stops = [
    chart.on('cursorChange', ({ points }) => {
      // In mode 'all' a defined shared position decides alone; null counts as defined and empties
      // the label.
      if (mode.value === 'all' && cursorPositionX.value !== undefined) return;
      show(points[0]?.x ?? null);
    }),
    watch(
      [cursorPositionX, mode],
      ([x]) => {
        if (mode.value !== 'all') show(null);
        else if (x !== undefined) show(x);
      },
      { immediate: true },
    ),
    chart.axisX.on('intervalChange', () => show(shown)),
    chart.on('layoutChange', () => show(shown)),
  ];
  return () => {
    if (frame !== undefined) cancelAnimationFrame(frame);
    stops.forEach((stop) => stop());
    chart.cursor.configure({ hasAxisMarker });
    label.text.value = null;
  };
}
