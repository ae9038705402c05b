// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import KRangeSelectorChart from './KRangeSelectorChart.vue';

/**
 * The times are in UTC, so the results do not depend on the time zone of the machine.
 */
const at = (time: string) => new Date(`2025-06-02T${time}:00Z`);
/**
 * The data covers exactly one hour, 10:00 to 11:00. These are the limits for the band, and they
 * let `drag` count in minutes.
 */
const data = [at('10:00'), at('10:30'), at('11:00')].map((date, index) => [date, index] as const);
const range = (start: string, end: string) => [at(start), at(end)];

// The width must match the 600 that `drag` uses to find its pixels.
recordCharts({ width: 600, height: 110 });
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('range selector', () => {
  /** Drags the band from one minute of the hour to another, in several steps. */
  async function drag(fromMinute: number, toMinute: number): Promise<void> {
    kit.frame();
    const chart = kit.charts.at(-1)!;
    const { left, right } = chart.layout.margins;
    // Maps the hour of data onto the plot without its margins, so minute 30 is in the middle.
    const pixel = (minute: number) => left + ((600 - left - right) * minute) / 60;
    chart.mouse.drag(pixel(fromMinute), 50, pixel(toMinute), 50);
    // Lets pending promise callbacks run without moving the clock, so the wait for rest is still
    // open when a drag returns.
    await vi.advanceTimersByTimeAsync(0);
  }

  it('moves a band inside the data and reports the new range, even for the first range', async () => {
    // The band is 20 minutes wide and starts 10 minutes before the data. It moves to 10:00 to
    // 10:20 and keeps its width, hence 1,200,000 ms.
    const selector = mountInApp(KRangeSelectorChart, { props: { data, range: range('09:50', '10:10') } });
    await vi.advanceTimersByTimeAsync(100);
    await selector.setProps({ range: range('10:50', '11:20') });
    await vi.advanceTimersByTimeAsync(100);
    expect(selector.emitted('rangeChange')).toEqual([
      [{ start: at('10:00'), end: at('10:20'), duration: 1_200_000 }],
      [{ start: at('10:30'), end: at('11:00'), duration: 1_800_000 }],
    ]);
    // The parent now passes the range that was reported last, so there is nothing new to tell it.
    await selector.setProps({ range: range('10:30', '11:00') });
    await vi.advanceTimersByTimeAsync(500);
    expect(selector.emitted('rangeChange')).toHaveLength(2);
    // The limited range is 10:30 to 11:00 again, but the parent holds another one and must be
    // told, so a third event is due.
    await selector.setProps({ range: range('10:40', '11:10') }); // the band is already at the limited range
    await vi.advanceTimersByTimeAsync(100);
    expect(selector.emitted('rangeChange')).toHaveLength(3);
  });

  it('reports a drag when the band is at rest, unless the band has returned to its range', async () => {
    const selector = mountInApp(KRangeSelectorChart, { props: { data, range: range('10:10', '10:30') } });
    // The three drags move the band by 10, 5 and -15 minutes, back to 10:10 to 10:30. The pauses
    // of 60 ms are too short to count as rest, so no position in between is reported.
    await drag(20, 30);
    await vi.advanceTimersByTimeAsync(60);
    await drag(30, 35);
    await vi.advanceTimersByTimeAsync(60);
    await drag(35, 20);
    await vi.advanceTimersByTimeAsync(500);
    expect(selector.emitted('rangeChange')).toBeUndefined();

    await drag(20, 30);
    // The parent is rendered again for another reason.
    await selector.setProps({ range: range('10:10', '10:30') });
    await vi.advanceTimersByTimeAsync(100);
    const [[event]] = selector.emitted('rangeChange') as [[{ start: Date; duration: number }]];
    // Compared in minutes, since pixels do not hit a time exactly: two decimals allow 0.3 seconds.
    // The precision of -1 below allows 5 ms.
    expect(event.start.getTime() / 60_000).toBeCloseTo(at('10:20').getTime() / 60_000);
    expect(event.duration).toBeCloseTo(1_200_000, -1);
  });

  it('has no chart without data, and reports nothing after it was unmounted', async () => {
    const selector = mountInApp(KRangeSelectorChart, { props: { data: [], range: range('10:10', '10:30') } });
    expect(kit.charts).toHaveLength(0);
    await selector.setProps({ data });
    await drag(20, 30);
    // Unmounts while the report of the drag is still waiting, so the pending timer must not emit.
    selector.unmount();
    await vi.advanceTimersByTimeAsync(500);
    expect(selector.emitted('rangeChange')).toBeUndefined();
  });
});
