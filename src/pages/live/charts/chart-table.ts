import type { RecordClassName } from '../../../device';
import { selectionRules, type SensorOption } from '../selection/sensor-selection';
import {
  ifValid,
  liveChart,
  trackVelocity,
  type Lines,
  type LiveChartLook,
  type LiveChartSpec,
} from './live-chart-spec';
import { accelerometerChart, fastPressureChart, gyroscopeChart, magnetometerChart } from './sensor-charts';

/** A chart that the user can choose. */
export type ChartOption = LiveChartSpec & SensorOption;

const chart = <Name extends RecordClassName>(
  className: Name,
  { option, menuPlace, ...look }: LiveChartLook & Pick<SensorOption, 'option' | 'menuPlace'>,
  linesOf: Lines<Name>,
): ChartOption => ({ option, menuPlace, ...liveChart(className, look, linesOf) });

/** The chart of a sensor's own page, with its unit in the title. */
const sensorChart = (
  option: SensorOption['option'],
  menuPlace: number,
  { title, unit, ...spec }: LiveChartSpec,
): ChartOption => ({ option, menuPlace, ...spec, title: `${title} [${unit}]` });

const attitudeChart = (
  option: 'Heading' | 'Pitch' | 'Roll',
  menuPlace: number,
  range: [number, number],
): ChartOption => ({
  ...chart(
    'InsDataV2',
    { option, menuPlace, title: `${option} [°]`, range, isAngle: true },
    ({ ahrsData }) => ({
      [option]: ahrsData.map((attitude) => attitude[option.toLowerCase() as Lowercase<typeof option>] ?? NaN),
    }),
  ),
  classWithoutIns: 'AhrsDataV2', // AHRS records have a member of the same name
});

/** In display order. */
export const liveCharts: readonly ChartOption[] = [
  attitudeChart('Heading', 9, [0, 360]),
  attitudeChart('Pitch', 10, [-90, 90]),
  attitudeChart('Roll', 11, [-180, 180]),
  chart(
    'BottomTrackData',
    { option: 'BottomTrack', menuPlace: 7, title: 'Bottom track [m/s]', range: [-10, 10] },
    trackVelocity,
  ),
  chart(
    'WaterTrackData',
    { option: 'WaterTrack', menuPlace: 6, title: 'Water track [m/s]', range: [-10, 10] },
    trackVelocity,
  ),
  sensorChart('FastPressure', 1, fastPressureChart),
  chart(
    'AltimeterData',
    { option: 'Altimeter', menuPlace: 2, title: 'Altimeter [m]', range: [-5, 50], refreshLimit: 5000 },
    ({ altimeterDistance, status }) => ({
      m: ifValid(altimeterDistance, (index) => status[index].altimeterDistanceValid),
    }),
  ),
  sensorChart('Accelerometer', 3, accelerometerChart),
  sensorChart('Gyro', 4, { ...gyroscopeChart, title: 'Gyro' }),
  chart(
    'BottomTrackData',
    { option: 'Temperature', menuPlace: 8, title: 'Temperature [°C]', range: [-10, 50] },
    ({ temperature, status }) => ({
      T: ifValid(temperature, (index) => status[index].temperatureValid),
    }),
  ),
  sensorChart('Magnetometer', 5, magnetometerChart),
];

export const chartRules = selectionRules(liveCharts);

/** The record classes that the charts draw. */
export const chartClasses = [...new Set(chartRules.map(({ counter }) => counter))];
