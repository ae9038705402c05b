/*
 * Shows a running calibration as a 3D cloud of points and two line charts over time. The caller
 * passes each record to the returned functions, which hand its values to the charts. The line
 * charts share the history length, which is read when a chart is created and followed by a watcher
 * afterwards.
 */
import { watch, type Ref } from 'vue';
import { createLineChart, createScatterChart3D, usePageChart } from '../../../charts';
import type { PlainRecord } from '../../../device';
import { createStopwatch } from '../../shared/stopwatch';
import { drawChart } from '../draw-chart';

/** Maximum rate at which the newest record of each class is delivered. On a busy computer, the rate is lower. */
const MAX_VALUES_PER_SECOND = 20;

/** Creates the charts in the page's elements "points", "quality" and "attitude". */
export function useLiveCharts(historyLength: Ref<number | null>) {
  const scatter = {
    xTitle: 'X',
    yTitle: 'Y',
    zTitle: 'Z',
    seriesLabel: 'Measurements',
    scalingStrategy: 'SameMaxMin',
    showOrigin: true,
  } as const;
  // The chart's options come from two places: the fixed ones above and `place`, which wins where
  // both have the same member.
  const points = usePageChart('points', (place) =>
    drawChart('3D', createScatterChart3D({ ...scatter, ...place })),
  );

  // A function rather than an object, so that a chart gets the history length of the moment it is
  // created. An empty field or 0 gives 60.
  const overTime = () => ({
    xTitle: 'seconds ago',
    legendTitle: '',
    historyLength: historyLength.value || 60,
    xScale: MAX_VALUES_PER_SECOND,
  });
  const fom = { chartTitle: 'Quality', yTitle: 'FOM', seriesLabels: ['FOM'], limitMin: 0, limitMax: 5 };
  const quality = usePageChart('quality', (place) =>
    drawChart('quality', createLineChart({ ...place, ...overTime(), ...fom })),
  );
  const angles = {
    chartTitle: 'AHRS - Euler angles',
    yTitle: 'deg',
    seriesLabels: ['Pitch', 'Roll', 'Heading'],
    isAngle: true,
    limitMin: -190,
    limitMax: 370,
  };
  const attitude = usePageChart('attitude', (place) =>
    drawChart('AHRS', createLineChart({ ...place, ...overTime(), ...angles })),
  );

  // The two kinds of records arrive independently, so each line chart has its own stopwatch.
  const sinceCalibration = createStopwatch();
  const sinceAttitude = createStopwatch();

  watch(historyLength, (seconds) => {
    // While the field is empty or 0, the charts keep their previous length.
    if (!seconds) return;
    // The 3D chart has no time axis and needs no update. A chart that doesn't exist yet is
    // skipped.
    for (const chart of [quality, attitude]) chart.value?.updateHandler({ historyLength: seconds });
  });

  return {
    // `fom` is renamed because that name already holds the options of the quality chart.
    addCalibration({ newPoint, fom: merit }: PlainRecord<'FieldCalibrationData'>): void {
      points.value?.updateData([newPoint.x, newPoint.y, newPoint.z]);
      quality.value?.updateData([merit], sinceCalibration());
    },
    addAttitude({ ahrsData }: PlainRecord<'AhrsDataV2'>): void {
      // The order must match `seriesLabels` of the chart: pitch, roll, heading.
      attitude.value?.updateData([ahrsData.pitch, ahrsData.roll, ahrsData.heading], sinceAttitude());
    },
    clear(): void {
      points.value?.reset();
      quality.value?.clearRaw();
      attitude.value?.clearRaw();
    },
  };
}
