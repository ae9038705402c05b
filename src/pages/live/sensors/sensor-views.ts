import type { RecordColumns } from '../../../device';
import { axes, liveChart } from '../charts/live-chart-spec';
import { sensorTab, type SensorTab } from '../sensor-view/sensor-tabs';
import type { SensorView } from '../sensor-view/sensor-view';

const imuView: SensorView = {
  name: 'ImuSensor',
  className: 'ImuData',
  charts: [
    liveChart('ImuData', { title: 'Accelerometer', unit: 'm/s²', range: [-25, 25] }, (imu) =>
      axes(imu.accelerometer),
    ),
    liveChart('ImuData', { title: 'Gyroscope', unit: 'rad/s', range: [-10, 10] }, (imu) => axes(imu.gyro)),
  ],
  cardModel: {
    file: 'models/gear/scene.gltf',
    turn(viewer, batch, passedSeconds) {
      const { gyro, checkSumOk } = batch as RecordColumns<'ImuData'>;
      const rates = gyro[checkSumOk.indexOf(true)];
      if (!rates) return;
      viewer.rotate({
        x: rates.x * passedSeconds,
        y: -rates.z * passedSeconds,
        z: rates.y * passedSeconds,
      });
    },
  },
};

const magnetometerView: SensorView = {
  name: 'MagnetometerSensor',
  className: 'MagnetometerData',
  charts: [
    liveChart(
      'MagnetometerData',
      { title: 'Magnetometer', unit: 'Gs', range: [-0.6, 0.6] },
      ({ magnetometer }) => axes(magnetometer),
    ),
  ],
  cardModel: {
    file: 'models/magnet/magnet.gltf',
    turn(viewer, batch) {
      const { magnetometer, checkSumOk } = batch as RecordColumns<'MagnetometerData'>;
      const field = magnetometer[checkSumOk.indexOf(true)];
      if (field) viewer.rotateByVector(field);
    },
  },
};

const fastPressureView: SensorView = {
  name: 'FastPressureSensor',
  className: 'FastPressureData',
  charts: [
    liveChart(
      'FastPressureData',
      { title: 'Fast pressure', unit: 'Bar', range: [-1, 5] },
      ({ pressure }) => ({
        P: pressure,
      }),
    ),
  ],
};

export const sensorTabs: readonly SensorTab[] = [
  sensorTab('imu', 'IMU', 'fa-thin fa-atom', imuView),
  sensorTab('magnetometer', 'Magnetometer', 'fa-thin fa-compass', magnetometerView),
  sensorTab('fastPressure', 'Fast Pressure', 'fa-thin fa-gauge', fastPressureView),
];
