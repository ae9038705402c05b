import { computed, ref, shallowRef, watch } from 'vue';
import type { RangeChangeEvent } from '../../../charts';
import { formatZoneOffset, repeatedTime, timeZone } from '../../../core';
import { downsampleEvenly, thresholdIndexRange } from '../../../protocol';
import type { PressurePoint } from '../converter/recording-view';
import { formatDateTimeText, parseDateTimeText, validateDateTimeText } from './date-time-text';

export type Span = readonly [start: Date, end: Date];
type End = 'start' | 'end';

const MAX_POINTS = 1000;

/** The suggested span is where the pressure is at least this part of its maximum. */
export const PRESSURE_THRESHOLD = 0.5;

/**
 * Selects the part of a recording to export. `report` is called after each change, with an empty list for everything.
 * The series is in the order of time and covers the whole recording. It is empty if the recording has no pressure.
 */
export function useRangeSelection(
  getSeries: () => readonly PressurePoint[],
  getRange: () => readonly Date[],
  report: (range: readonly Date[]) => void,
) {
  const chartData = shallowRef<readonly PressurePoint[]>([]);
  const fullSpan = shallowRef<Span>([new Date(), new Date()]);
  const selectedSpan = shallowRef<Span>(fullSpan.value);
  const isSelecting = ref(false);
  const texts = ref({ start: '', end: '' });
  /** The entered text is not a valid time. It stays in the field with an error message until it is corrected. */
  const isRefused = ref({ start: false, end: false });
  const messages = computed(() => ({ start: messageOf('start'), end: messageOf('end') }));

  function messageOf(end: End): string | undefined {
    const verdict = isRefused.value[end] && validateDateTimeText(texts.value[end]);
    return typeof verdict === 'string' ? verdict : undefined;
  }

  /** The selected part of the whole time span, from 0 to 1. */
  const fraction = computed(() => {
    const whole = lengthOf(fullSpan.value);
    return whole > 0 ? lengthOf(selectedSpan.value) / whole : 1;
  });

  const endOf = (end: End): Date => selectedSpan.value[end === 'start' ? 0 : 1];
  const zoneOf = (end: End): string => `UTC${formatZoneOffset(endOf(end))}`;
  /** The time zones of the texts: "UTC+01:00". Summer time can begin or end between the two. */
  const zones = computed(() => ({ start: zoneOf('start'), end: zoneOf('end') }));

  const send = () => report(isSelecting.value ? selectedSpan.value : []);

  function showTexts(): void {
    const [start, end] = selectedSpan.value;
    if (!messages.value.start) texts.value.start = formatDateTimeText(start);
    if (!messages.value.end) texts.value.end = formatDateTimeText(end);
  }

  function select(span: Span): void {
    selectedSpan.value = span;
    showTexts();
    send();
  }

  function takeRecording(): void {
    isRefused.value = { start: false, end: false };
    const series = getSeries();
    const [start, end] = getRange();
    chartData.value = downsampleEvenly([...series], MAX_POINTS);
    if (!start || !end) isSelecting.value = false;
    fullSpan.value = [start ?? new Date(), end ?? new Date()];
    const hasSuggestion = isSelecting.value && series.length > 0;
    select(hasSuggestion ? suggestedSpan(series, chartData.value) : fullSpan.value);
  }

  function toggle(isOn: boolean): void {
    isSelecting.value = isOn;
    takeRecording();
  }

  /** Called when the user has dragged the band, or when the chart has moved the band into the data. */
  function takeFromChart({ start, end }: RangeChangeEvent): void {
    const [from, to] = selectedSpan.value;
    if (Number(start) === Number(from) && Number(end) === Number(to)) return; // the chart reports the span that it was given
    selectedSpan.value = [start, end];
    isSelecting.value = fraction.value < 1;
    isRefused.value = { start: false, end: false };
    select([start, end]);
  }

  /** Moves one end, unless it would pass the other end. */
  function moveEnd(end: End, wanted: Date | undefined): void {
    const [from, to] = selectedSpan.value;
    // If there is a chart, it moves a time outside of the recording to the nearest end.
    const date = wanted && chartData.value.length === 0 ? nearestWithin(fullSpan.value, wanted) : wanted;
    const span: Span = end === 'start' ? [date ?? to, to] : [from, date ?? from];
    if (lengthOf(span) > 0) select(span);
    else showTexts();
  }

  /** Reads a valid text. If its time exists twice, the recording and the time zone behind the field decide which one is meant. */
  function readText(end: End): Date | undefined {
    const first = parseDateTimeText(texts.value[end]);
    const second = first && repeatedTime(first);
    if (!second) return first;
    const [from, to] = fullSpan.value;
    if (Number(first) + 1000 <= Number(from)) return second; // the text has no milliseconds
    if (second > to) return first;
    return second.getTimezoneOffset() === endOf(end).getTimezoneOffset() ? second : first;
  }

  /** Returns false if the text is not a valid time. */
  function commitText(end: End): boolean {
    isRefused.value[end] = validateDateTimeText(texts.value[end]) !== true;
    if (isRefused.value[end]) return false;
    // The text has no milliseconds, so an unchanged text must not move the end.
    if (texts.value[end] !== formatDateTimeText(endOf(end))) moveEnd(end, readText(end));
    return true;
  }

  function step(end: End, seconds: number): void {
    if (!commitText(end)) return; // the text that was typed in the field with this button
    moveEnd(end, new Date(Number(endOf(end)) + 1000 * seconds));
  }

  // A new recording is exported completely: a range that was selected for the previous one would leave out data unnoticed.
  watch([getSeries, getRange], () => toggle(false), { immediate: true });
  watch(timeZone, showTexts);

  return {
    chartData,
    fullSpan,
    selectedSpan,
    isSelecting,
    texts,
    zones,
    messages,
    fraction,
    toggle,
    takeFromChart,
    commitText,
    step,
  };
}

function nearestWithin([start, end]: Span, date: Date): Date {
  return date < start ? start : date > end ? end : date;
}

const lengthOf = ([start, end]: Span): number => Number(end) - Number(start);

function suggestedSpan(series: readonly PressurePoint[], shown: readonly PressurePoint[]): Span {
  const whole: Span = [series[0][0], series.at(-1)![0]];
  if (series.some(([, pressure]) => Number.isNaN(pressure))) return whole;
  const greatest = shown.reduce((most, [, pressure]) => Math.max(most, pressure), -Infinity);
  const [first, last] = thresholdIndexRange(
    series.map(([, pressure], index) => [index, pressure]),
    PRESSURE_THRESHOLD * greatest,
  );
  return [series[first][0], series[last][0]];
}
