import type { HistorySeries } from '../../../charts';
import type { RecordColumns } from '../../../device';
import { startOfClock } from '../../shared/clock-steps';
import type { SensorSelectionRule } from '../selection/sensor-selection';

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

export interface LiveChartSpec {
  option: string;
  title: string;
  yLimits: { min: number; max: number };
  /** Milliseconds: data are never called missing before. */
  refreshLimit: number;
  className: string;
  /** Takes a batch of the class. Damaged records are left out, and those from before the clock was set. */
  seriesOf(batch: RecordColumns): HistorySeries[];
}

/** A failed estimate holds a number that means nothing: the line has a gap there. */
const ifValid = (values: readonly number[], isValid: (index: number) => boolean) =>
  values.map((value, index) => (isValid(index) ? value : NaN));

type Lines<Name extends string> = (batch: RecordColumns<Name>) => Record<string, readonly number[]>;

function chart<Name extends string>(
  option: string,
  title: string,
  [min, max]: [number, number],
  className: Name,
  linesOf: Lines<Name>,
  refreshLimit = 3000,
): LiveChartSpec {
  return {
    option,
    title,
    yLimits: { min, max },
    refreshLimit,
    className,
    seriesOf(batch) {
      // Nothing in a damaged record can be trusted, its time neither: one from the future would end the line.
      const checkSumOk = batch.checkSumOk as readonly boolean[];
      const undamaged = <Value>(values: readonly Value[]) => values.filter((_, index) => checkSumOk[index]);
      const allDates = undamaged(batch.dateTime as readonly Date[]);
      const start = startOfClock(allDates);
      const dates = allDates.slice(start);
      return Object.entries(linesOf(batch as RecordColumns<Name>)).map(([label, values]) => ({
        label,
        array: undamaged(values).slice(start),
        dates,
      }));
    },
  };
}

const axes = (values: readonly { x: number; y: number; z: number }[]) => ({
  X: values.map(({ x }) => x),
  Y: values.map(({ y }) => y),
  Z: values.map(({ z }) => z),
});

const velocity: Lines<'BottomTrackData' | 'WaterTrackData'> = (track) => ({
  X: ifValid(track.velocityX, (index) => track.status[index]!.xVelocityValid),
  Y: ifValid(track.velocityY, (index) => track.status[index]!.yVelocityValid),
  Z: ifValid(track.velocityZ, (index) => track.status[index]!.zVelocityValid),
});

/** An AHRS record has the same members. */
const attitude = 'InsDataV2';

/** In the order of their display. */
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

export const liveCharts: readonly LiveChartSpec[] = [
  chart('Heading', 'Heading [°]', [0, 360], attitude, ({ ahrsData }) => ({
    Heading: ahrsData.map(({ heading }) => heading ?? NaN),
  })),
  chart('Pitch', 'Pitch [°]', [-90, 90], attitude, ({ ahrsData }) => ({
    Pitch: ahrsData.map(({ pitch }) => pitch ?? NaN),
  })),
  chart('Roll', 'Roll [°]', [-180, 180], attitude, ({ ahrsData }) => ({
    Roll: ahrsData.map(({ roll }) => roll ?? NaN),
  })),
  chart('BottomTrack', 'Bottom track [m/s]', [-10, 10], 'BottomTrackData', velocity),
  chart('WaterTrack', 'Water track [m/s]', [-10, 10], 'WaterTrackData', velocity),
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
