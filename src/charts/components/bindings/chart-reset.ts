import { nextTick, type Ref } from 'vue';
import type { ChartXY } from '../../kit';

/** Stores the current values; `resetChart` restores them and fits both axes. */
export function createChartReset(values: Readonly<Record<string, Ref<unknown>>>) {
  const first = Object.entries(values).map(([name, value]) => ({ name, value, recorded: value.value }));
  return {
    async resetChart(chart: ChartXY): Promise<void> {
      for (const { name, value, recorded } of first) {
        // On a scrolling axis, the chart computes the position of the line.
        if (name === 'xLineValue' && recorded === undefined) continue;
        value.value = recorded;
      }
      await nextTick();
      chart.axisX.fit();
      chart.axisY.fit();
    },
  };
}
