import { watch, type Ref } from 'vue';
import type { Axis, BandOptions, ChartXY, Stroke, ValueInterval } from '../../kit';

const noMarker = (): void => {};

/** Applies the style of the current theme to a marker. */
function followTheme<Style>(
  marker: { configure(style: Style): void },
  styleOf: (isDark: boolean) => Style,
  isDark: () => boolean,
): () => void {
  return watch(isDark, (dark) => marker.configure(styleOf(dark)), { immediate: true });
}

function lineStyle(isDark: boolean): { stroke: Stroke } {
  return { stroke: { color: isDark ? '#f2b84b' : '#b25e00', width: 2 } };
}

function bandStyle(isDark: boolean): Pick<BandOptions, 'fill' | 'stroke'> {
  return isDark
    ? { fill: 'rgba(107, 183, 232, 0.2)', stroke: { color: '#6bb7e8', width: 2 } }
    : { fill: 'rgba(10, 90, 138, 0.14)', stroke: { color: '#0a5a8a', width: 2 } };
}

export function clampToIntervalRestrictions(axis: Axis, value: number): number {
  const { min = -Infinity, max = Infinity } = axis.options.restrictions;
  return Math.min(Math.max(value, min), max);
}

/** Adds a line that the user can drag along the axis. If the value is undefined, there is no line; null hides it. */
export function bindConstantLine(
  axis: Axis,
  value: Ref<number | null | undefined>,
  isDark: () => boolean,
): () => void {
  if (value.value === undefined) return noMarker;
  const line = axis.addConstantLine({
    value: value.value ?? 0,
    isVisible: value.value !== null,
    isClipped: false,
  });
  const stopTheme = followTheme(line, lineStyle, isDark);
  const stopLine = line.on('change', (moved) => {
    const allowed = clampToIntervalRestrictions(axis, moved);
    line.setValue(allowed);
    value.value = allowed;
  });
  const stopValue = watch(
    value,
    (wanted) => {
      if (wanted === undefined) return;
      line.configure({ isVisible: wanted !== null });
      if (wanted !== null) line.setValue(wanted);
    },
    { immediate: true },
  );
  return () => {
    stopTheme();
    stopLine();
    stopValue();
  };
}

/**
 * Adds a vertical line that keeps its distance from the live end of a scrolling X axis. The position of the line is
 * written to `absoluteValue`.
 */
export function bindScrollingConstantLine(
  chart: ChartXY,
  offset: Ref<number | undefined>,
  absoluteValue: Ref<number | null | undefined>,
  isDark: () => boolean,
): () => void {
  if (offset.value === undefined) return noMarker;
  const { axisX } = chart;
  // On this additional axis, 0 is always the live end: the line keeps its place while the time axis scrolls.
  const axis = chart.addAxisX();
  const line = axis.addConstantLine({ value: offset.value, isClipped: false });

  const updateAbsoluteValue = () => (absoluteValue.value = axisX.interval.end + line.value);
  const follow = ({ start, end }: ValueInterval) => axis.setInterval({ start: start - end, end: 0 });
  follow(axisX.interval);
  updateAbsoluteValue();

  const stops = [
    followTheme(line, lineStyle, isDark),
    line.on('change', (moved) => {
      offset.value = moved;
      updateAbsoluteValue();
    }),
    axisX.on('intervalChange', (interval) => {
      follow(interval);
      updateAbsoluteValue();
    }),
    watch(offset, (wanted) => wanted !== undefined && line.setValue(wanted), { immediate: true }),
  ];
  return () => stops.forEach((stop) => stop());
}

/** Adds a band that the user can drag as a whole or by its edges. If the value is undefined, there is no band. */
export function bindBand(
  axis: Axis,
  value: Ref<ValueInterval | undefined>,
  isDark: () => boolean,
): () => void {
  if (value.value === undefined) return noMarker;
  const band = axis.addBand(value.value);
  const stopTheme = followTheme(band, bandStyle, isDark);
  const stopBand = band.on('change', (moved) => {
    const start = clampToIntervalRestrictions(axis, moved.start);
    const end = Math.max(start, clampToIntervalRestrictions(axis, moved.end));
    band.setInterval({ start, end });
    value.value = { start, end };
  });
  const stopValue = watch(value, (wanted) => wanted && band.setInterval(wanted), { immediate: true });
  return () => {
    stopTheme();
    stopBand();
    stopValue();
  };
}
