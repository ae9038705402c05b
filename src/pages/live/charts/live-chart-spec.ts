import type { HistorySeries } from '../../../charts';
import type { RecordClassName, RecordColumns } from '../../../device';
import { startOfClock } from '../../shared/clock-steps';

export interface LiveChartSpec {
  title: string;
  /** Shown beside the value axis. */
  unit?: string;
  yLimits: { min: number; max: number };
  /** The values are angles in degrees. */
  isAngle?: boolean;
  /** Minimum time in ms without data before data counts as missing. */
  refreshLimit: number;
  className: RecordClassName;
  /** Converts a batch, without damaged records and without records from before the clock was set. */
  seriesOf(batch: RecordColumns): HistorySeries[];
}

/** Returns the values of a batch for each line, by the line's name. */
export type Lines<Name extends RecordClassName> = (
  batch: RecordColumns<Name>,
) => Record<string, readonly number[]>;

export function liveChart<Name extends RecordClassName>(
  className: Name,
  { range: [min, max], refreshLimit = 3000, ...look }: LiveChartLook,
  linesOf: Lines<Name>,
): LiveChartSpec {
  return {
    ...look,
    yLimits: { min, max },
    refreshLimit,
    className,
    seriesOf(batch) {
      // The time of a damaged record can be wrong too, and a time in the future would end the line.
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

export interface LiveChartLook {
  title: string;
  unit?: string;
  /** The initial range of the value axis. */
  range: [number, number];
  isAngle?: boolean;
  refreshLimit?: number;
}

/** Replaces the meaningless value of a failed estimate by NaN, which is a gap in the line. */
export const ifValid = (values: readonly number[], isValid: (index: number) => boolean) =>
  values.map((value, index) => (isValid(index) ? value : NaN));

export function axes(
  vectors: readonly { x: number; y: number; z: number }[],
  isValid: (index: number) => boolean = () => true,
) {
  const valuesOf = (axis: 'x' | 'y' | 'z') =>
    vectors.map((vector, index) => (isValid(index) ? vector[axis] : NaN));
  return { X: valuesOf('x'), Y: valuesOf('y'), Z: valuesOf('z') };
}

export const trackVelocity: Lines<'BottomTrackData' | 'WaterTrackData'> = (track) => ({
  X: ifValid(track.velocityX, (index) => track.status[index].xVelocityValid),
  Y: ifValid(track.velocityY, (index) => track.status[index].yVelocityValid),
  Z: ifValid(track.velocityZ, (index) => track.status[index].zVelocityValid),
});
