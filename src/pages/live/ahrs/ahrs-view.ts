import type { RecordColumns } from '../../../device';
import { liveChart } from '../charts/live-chart-spec';
import type { SensorView } from '../sensor-view/sensor-view';

export const ahrsView: SensorView = {
  name: 'AhrsPage',
  className: 'AhrsDataV2',
  chartChoice: ['Quaternions', 'Euler angles'],
  charts: [
    liveChart('AhrsDataV2', { title: '', range: [-1, 1] }, ({ ahrsData }) => ({
      W: ahrsData.map(({ quaternionW }) => quaternionW ?? NaN),
      X: ahrsData.map(({ quaternionX }) => quaternionX ?? NaN),
      Y: ahrsData.map(({ quaternionY }) => quaternionY ?? NaN),
      Z: ahrsData.map(({ quaternionZ }) => quaternionZ ?? NaN),
    })),
    liveChart('AhrsDataV2', { title: '', unit: '°', range: [-190, 370], isAngle: true }, ({ ahrsData }) => ({
      Heading: ahrsData.map(({ heading }) => heading ?? NaN),
      Pitch: ahrsData.map(({ pitch }) => pitch ?? NaN),
      Roll: ahrsData.map(({ roll }) => roll ?? NaN),
    })),
  ],
  model: {
    file: 'models/talvane.gltf',
    rotation: { x: Math.PI / 2, y: 0, z: Math.PI / 2 },
    turn(viewer, batch) {
      const { ahrsData, checkSumOk } = batch as RecordColumns<'AhrsDataV2'>;
      const attitude = ahrsData[checkSumOk.lastIndexOf(true)];
      if (!attitude) return;
      const { quaternionW: w, quaternionX: x, quaternionY: y, quaternionZ: z } = attitude;
      if (![w, x, y, z].every(Number.isFinite)) return;
      // The instrument's X points at the viewer, its Y to the left and its Z down.
      viewer.setQuaternion(0 - y, 0 - z, x, w);
    },
  },
};
