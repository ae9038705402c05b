import { watch, type Ref } from 'vue';
import { createLineChart, createScatterChart3D, usePageChart } from '../../../charts';
import type { PlainRecord } from '../../../device';
import { drawChart } from '../draw-chart';

/** Records come about ten times a second, and the charts count them as tenths. */
const samplesPerSecond = 10;

/** The charts in the elements "points", "quality" and "attitude" of the page. */
export function useLiveCharts(historyLength: Ref<number | null>) {
  const scatter = {
    xTitle: 'X',
    yTitle: 'Y',
    zTitle: 'Z',
    seriesLabel: 'Measurements',
    scalingStrategy: 'SameMaxMin',
    showOrigin: true,
  } as const;
  const points = usePageChart('points', (place) =>
    drawChart('3D', createScatterChart3D({ ...scatter, ...place })),
  );

  const overTime = () => ({
    xTitle: 'seconds ago',
    legendTitle: '',
    historyLength: historyLength.value || 60,
    xScale: samplesPerSecond,
  });
  const fom = { chartTitle: 'Quality', yTitle: 'FOM', seriesLabels: ['FOM'], limitMin: 0, limitMax: 5 };
  const quality = usePageChart('quality', (place) =>
    drawChart('quality', createLineChart({ ...place, ...overTime(), ...fom })),
  );
  const angles = {
    chartTitle: 'AHRS - Euler angles',
    yTitle: 'deg',
    seriesLabels: ['Pitch', 'Roll', 'Heading'],
    limitMin: -190,
    limitMax: 370,
  };
  const attitude = usePageChart('attitude', (place) =>
    drawChart('AHRS', createLineChart({ ...place, ...overTime(), ...angles })),
  );

  watch(historyLength, (seconds) => {
    if (!seconds) return;
    for (const chart of [quality, attitude]) chart.value?.updateHandler({ historyLength: seconds });
  });

  return {
    addCalibration({ newPoint, fom: merit }: PlainRecord<'FieldCalibrationData'>): void {
      points.value?.updateData([newPoint.x, newPoint.y, newPoint.z]);
      quality.value?.updateData([merit]);
    },
    addAttitude({ ahrsData }: PlainRecord<'AhrsDataV2'>): void {
      attitude.value?.updateData([ahrsData.pitch, ahrsData.roll, ahrsData.heading]);
    },
    clear(): void {
      points.value?.reset();
      quality.value?.clearRaw();
      attitude.value?.clearRaw();
    },
  };
}
