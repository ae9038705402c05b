import { computed, onScopeDispose, watch, type Ref } from 'vue';
import type { ChartXY, LineSeries, ValueInterval } from '../../kit';
import type { ThresholdBoxState } from './types';

interface Point {
  x: number;
  y: number;
}

interface Box {
  floor: number;
  roof: number;
  radius: number;
}

const noBox: Box = { floor: 0, roof: 0, radius: 0 };

function boxOf(floor = NaN, roof = NaN, radius = NaN): Box | undefined {
  return [floor, roof, radius].every(Number.isFinite) ? { floor, roof, radius } : undefined;
}

function currentBox(state: ThresholdBoxState): Box {
  if ('thresholdBoxFloor' in state) {
    return boxOf(state.thresholdBoxFloor, state.thresholdBoxRoof, state.thresholdBoxRadius) ?? noBox;
  }
  const broad = boxOf(
    state.broadbandThresholdBoxFloor,
    state.broadbandThresholdBoxRoof,
    state.broadbandThresholdBoxRadius,
  );
  const narrow = boxOf(
    state.narrowBandThresholdBoxFloor,
    state.narrowBandThresholdBoxRoof,
    state.narrowBandThresholdBoxRadius,
  );
  const isBroad = (state.bandwidth ?? 'Broadband') === 'Broadband';
  return (isBroad ? (broad ?? narrow) : (narrow ?? broad)) ?? noBox;
}

/** Returns a line along the floor that rises to the roof around the middle of the interval; empty if no box is shown. */
export function thresholdBoxOutline(state: ThresholdBoxState, { start, end }: ValueInterval): Point[] {
  const { floor, roof, radius } = currentBox(state);
  if (!state.showThresholdBox || !(end - start > 0 && end - start < Infinity)) return [];
  const half = (end - start) / 2;
  const reach = Math.max(0, Math.min(radius, half));
  const left = Math.max(start, start + half - reach);
  const right = Math.min(end, start + half + reach);
  return [
    { x: start, y: floor },
    { x: left, y: floor },
    { x: left, y: roof },
    { x: right, y: roof },
    { x: right, y: floor },
    { x: end, y: floor },
  ];
}

/** Draws the threshold box on all charts, and redraws it when the state or the interval changes. */
export function createThresholdBoxes({
  chartRefs,
  xRange,
  state,
}: {
  chartRefs: readonly Readonly<Ref<{ chart?: ChartXY } | null | undefined>>[];
  xRange: Readonly<Ref<ValueInterval>>;
  state: Readonly<Ref<ThresholdBoxState>>;
}): { refreshThresholdBoxes(): void } {
  let lines: LineSeries[] = [];
  const outline = computed(() => thresholdBoxOutline(state.value, xRange.value));
  const charts = computed(() => chartRefs.flatMap(({ value }) => value?.chart ?? []));

  function refreshThresholdBoxes(): void {
    for (const line of lines) line.dispose();
    lines = [];
    if (outline.value.length > 0) for (const chart of charts.value) lines.push(drawBox(chart, outline.value));
  }

  watch([outline, charts], refreshThresholdBoxes, { immediate: true });
  onScopeDispose(() => lines.forEach((line) => line.dispose()));
  return { refreshThresholdBoxes };
}

function drawBox(chart: ChartXY, outline: readonly Point[]): LineSeries {
  const line = chart.addLineSeries({
    name: 'Threshold box',
    stroke: { color: '#696969', width: 2 },
    pointColor: null,
    highlightsOnHover: false,
    hasCursor: false,
    countsForFit: false,
  });
  line.data.setSamples({ x: outline.map(({ x }) => x), y: outline.map(({ y }) => y) });
  return line;
}
