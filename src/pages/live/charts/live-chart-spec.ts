import type { HistorySeries } from '../../../charts';
import type { RecordClassName, RecordColumns } from '../../../device';
import { startOfClock } from '../../shared/clock-steps';

export interface LiveChartSpec {
  title: string;
  /** Beside the value axis. */
  unit?: string;
  yLimits: { min: number; max: number };
  /** Milliseconds: data are never called missing before. */
  refreshLimit: number;
  className: RecordClassName;
  /** Takes a batch of the class. Damaged records are left out, and those from before the clock was set. */
  seriesOf(batch: RecordColumns): HistorySeries[];
}

/** The values of a batch, by the names of their lines. */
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

export interface LiveChartLook {
  title: string;
  unit?: string;
  /** The values shown at first. */
  range: [number, number];
  refreshLimit?: number;
}

/** A failed estimate holds a number that means nothing: the line has a gap there. */
export const ifValid = (values: readonly number[], isValid: (index: number) => boolean) =>
  values.map((value, index) => (isValid(index) ? value : NaN));

export const axes = (values: readonly { x: number; y: number; z: number }[]) => ({
  X: values.map(({ x }) => x),
  Y: values.map(({ y }) => y),
  Z: values.map(({ z }) => z),
});

export const trackVelocity: Lines<'BottomTrackData' | 'WaterTrackData'> = (track) => ({
  X: ifValid(track.velocityX, (index) => track.status[index].xVelocityValid),
  Y: ifValid(track.velocityY, (index) => track.status[index].yVelocityValid),
  Z: ifValid(track.velocityZ, (index) => track.status[index].zVelocityValid),
});
