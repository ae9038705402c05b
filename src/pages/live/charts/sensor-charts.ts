import { axes, liveChart } from './live-chart-spec';

// The charts of the charts page, which the sensor's own page shows too.

export const accelerometerChart = liveChart(
  'ImuData',
  { title: 'Accelerometer', unit: 'm/s²', range: [-25, 25] },
  ({ accelerometer, status }) => axes(accelerometer, (index) => status[index].isValid),
);

export const gyroscopeChart = liveChart(
  'ImuData',
  { title: 'Gyroscope', unit: 'rad/s', range: [-10, 10] },
  ({ gyro, status }) => axes(gyro, (index) => status[index].isValid),
);

export const magnetometerChart = liveChart(
  'MagnetometerData',
  { title: 'Magnetometer', unit: 'Gs', range: [-0.6, 0.6] },
  ({ magnetometer }) => axes(magnetometer),
);

export const fastPressureChart = liveChart(
  'FastPressureData',
  { title: 'Fast pressure', unit: 'Bar', range: [-1, 5] },
  ({ pressure }) => ({ P: pressure }),
);
