import type { SensorSelectionRule } from '../selection/sensor-selection';
import { axes, ifValid, liveChart, trackVelocity, type LiveChartSpec, type Lines } from './live-chart-spec';

export const chartRules: readonly SensorSelectionRule[] = [
  { counter: 'FastPressureData', options: ['FastPressure'] },
  { counter: 'AltimeterData', options: ['Altimeter'] },
  { counter: 'ImuData', options: ['Accelerometer', 'Gyro'] },
  { counter: 'MagnetometerData', options: ['Magnetometer'] },
  { counter: 'WaterTrackData', options: ['WaterTrack'] },
  { counter: 'BottomTrackData', options: ['BottomTrack', 'Temperature'] },
  { counter: 'InsDataV2', options: ['Heading', 'Pitch', 'Roll'] },
  { counter: 'AhrsDataV2', options: ['Heading', 'Pitch', 'Roll'], requiresNoIns: true },
];

/** A chart that the user can choose. */
export interface ChartOption extends LiveChartSpec {
  option: string;
}

const chart = <Name extends string>(
  option: string,
  title: string,
  range: [number, number],
  className: Name,
  linesOf: Lines<Name>,
  refreshLimit?: number,
): ChartOption => ({ option, ...liveChart(className, { title, range, refreshLimit }, linesOf) });

/** An AHRS record has the same members. */
const attitude = 'InsDataV2';

/** The classes of records that the charts draw. */
export const chartClasses = [
  'FastPressureData',
  'InsDataV2',
  'BottomTrackData',
  'WaterTrackData',
  'AltimeterData',
  'ImuData',
  'MagnetometerData',
  'AhrsDataV2',
] as const;

/** In the order of their display. */
export const liveCharts: readonly ChartOption[] = [
  chart('Heading', 'Heading [°]', [0, 360], attitude, ({ ahrsData }) => ({
    Heading: ahrsData.map(({ heading }) => heading ?? NaN),
  })),
  chart('Pitch', 'Pitch [°]', [-90, 90], attitude, ({ ahrsData }) => ({
    Pitch: ahrsData.map(({ pitch }) => pitch ?? NaN),
  })),
  chart('Roll', 'Roll [°]', [-180, 180], attitude, ({ ahrsData }) => ({
    Roll: ahrsData.map(({ roll }) => roll ?? NaN),
  })),
  chart('BottomTrack', 'Bottom track [m/s]', [-10, 10], 'BottomTrackData', trackVelocity),
  chart('WaterTrack', 'Water track [m/s]', [-10, 10], 'WaterTrackData', trackVelocity),
  chart('FastPressure', 'Fast pressure [Bar]', [-1, 5], 'FastPressureData', ({ pressure }) => ({
    P: pressure,
  })),
  chart(
    'Altimeter',
    'Altimeter [m]',
    [-5, 50],
    'AltimeterData',
    ({ altimeterDistance, status }) => ({
      m: ifValid(altimeterDistance, (index) => status[index]!.altimeterDistanceValid),
    }),
    5000,
  ),
  chart('Accelerometer', 'Accelerometer [m/s²]', [-25, 25], 'ImuData', ({ accelerometer }) =>
    axes(accelerometer),
  ),
  chart('Gyro', 'Gyro [rad/s]', [-10, 10], 'ImuData', ({ gyro }) => axes(gyro)),
  chart('Temperature', 'Temperature [°C]', [-10, 50], 'BottomTrackData', ({ temperature, status }) => ({
    T: ifValid(temperature, (index) => status[index]!.temperatureValid),
  })),
  chart('Magnetometer', 'Magnetometer [Gs]', [-0.6, 0.6], 'MagnetometerData', ({ magnetometer }) =>
    axes(magnetometer),
  ),
];
