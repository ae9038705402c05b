// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { kit, recordCharts } from '../../../../../tests/charts/recording-kit';
import type { LineSeries } from '../../../../charts/kit';
import { createNavigationChart } from './create-navigation-chart';

/** Space for the numbers of each axis. */
const [left, bottom] = [78, 46];
/** Space for the upper half of the highest label. */
const top = 8;
const size = { width: left + 400, height: top + 200 + bottom };
recordCharts(size);

it('keeps the center and the equal scale of both axes when its size changes', () => {
  document.body.innerHTML = '<div id="navigationChart"></div>';
  const onPick = vi.fn();
  const chart = createNavigationChart({ chartId: 'navigationChart', onPick });
  const [{ axisX, axisY, mouse }] = kit.charts as [(typeof kit.charts)[number]];
  const intervals = () => [axisX, axisY].map(({ interval: { start, end } }) => [start, end]);
  kit.frame();
  expect(intervals()).toEqual([
    [-10, 10],
    [-5, 5],
  ]);

  mouse.drag(200, 100, 100, 140);
  expect(onPick).not.toHaveBeenCalled();
  const moved = [
    [-5, 15],
    [-3, 7],
  ];
  expect(intervals()).toEqual(moved.map((ends) => ends.map((end) => expect.closeTo(end, 9))));
  size.height += 200;
  kit.frame();
  expect(intervals()[1]).toEqual([expect.closeTo(-8, 9), expect.closeTo(12, 9)]);

  mouse.click(left + 200, top + 200);
  expect(onPick).toHaveBeenCalledWith({ x: expect.closeTo(5, 9), y: expect.closeTo(2, 9) });
  chart.dispose();
});

it('shows the whole track of a long measurement with a limited number of points', () => {
  document.body.innerHTML = '<div id="navigationChart"></div>';
  const chart = createNavigationChart({ chartId: 'navigationChart', onPick: () => {} });
  const { data } = kit.charts.at(-1)!.series[0] as LineSeries;
  let most = 0;
  for (let x = 0; x < 60_000; x++) {
    chart.setVehiclePosition({ x, y: 0 });
    most = Math.max(most, data.sampleCount);
  }
  const { x } = data.readBack();
  expect([most, x[0], x.at(-1)]).toEqual([25_000, 0, 59_999]);
  const steps = x.subarray(1).map((east, index) => east - x[index]);
  expect([Math.min(...steps) > 0, Math.max(...steps)]).toEqual([true, 4]);
  chart.dispose();
});
