/*
 * Defines three live views and wraps them as tabs. Each view names a record class and its charts,
 * and two of them add a model for the card. Their `turn` functions read the columns of a batch and
 * use its last record with a correct checksum.
 */
import type { RecordColumns } from '../../../device';
import {
  accelerometerChart,
  fastPressureChart,
  gyroscopeChart,
  magnetometerChart,
} from '../charts/sensor-charts';
import { sensorTab, type SensorTab } from '../sensor-view/sensor-tabs';
import type { SensorView } from '../sensor-view/sensor-view';

const imuView: SensorView = {
  name: 'ImuSensor',
  className: 'ImuData',
  charts: [accelerometerChart, gyroscopeChart],
  cardModel: {
    file: 'models/gear/scene.gltf',
    turn(viewer, batch, passedSeconds) {
      const { gyro, checkSumOk } = batch as RecordColumns<'ImuData'>;
      // Without a correct checksum the index is -1, which yields undefined, and the model keeps
      // its rotation.
      const rates = gyro[checkSumOk.lastIndexOf(true)];
      if (!rates) return;
      // Angles are rates times seconds. The model's y axis takes the negated z rate and its z axis
      // the y rate.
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
  charts: [magnetometerChart],
  cardModel: {
    file: 'models/magnet/magnet.gltf',
    turn(viewer, batch) {
      const { magnetometer, checkSumOk } = batch as RecordColumns<'MagnetometerData'>;
      const field = magnetometer[checkSumOk.lastIndexOf(true)];
      if (field) viewer.rotateByVector(field);
    },
  },
};

const fastPressureView: SensorView = {
  name: 'FastPressureSensor',
  className: 'FastPressureData',
  charts: [fastPressureChart],
};

export const sensorTabs: readonly SensorTab[] = [
  sensorTab('imu', 'IMU', 'fa-thin fa-atom', imuView),
  sensorTab('magnetometer', 'Magnetometer', 'fa-thin fa-compass', magnetometerView),
  sensorTab('fastPressure', 'Fast Pressure', 'fa-thin fa-gauge', fastPressureView),
];
