import type { RecordColumns } from '../../../device';
import { startOfClock } from '../../shared/clock-steps';
import { historyValues, type InsMoment } from './history-rows';
import { MAX_SILENCE_S } from './ins-time';

/** Consecutive moments at equal intervals. */
interface Run {
  /** The values of each row and series. */
  values: number[][][];
  passedSeconds: number;
}

const noMoment: InsMoment = {
  heading: NaN,
  gnssHeading: NaN,
  pitch: NaN,
  roll: NaN,
  depth: NaN,
  fomIns: NaN,
  fomFc1: NaN,
};

function momentAt(records: RecordColumns<'InsDataV2'>, index: number): InsMoment {
  const { heading, pitch, roll } = records.ahrsData[index];
  return {
    ...noMoment,
    heading,
    pitch,
    roll,
    depth: records.depth[index],
    // The instrument sends 0 if there is no figure of merit.
    fomIns: records.fomIns[index] || NaN,
    fomFc1: records.fomFc1[index] || NaN,
  };
}

function runOf(moments: readonly InsMoment[], passedSeconds: number): Run {
  const perMoment = moments.map(historyValues);
  const values = perMoment[0].map((row, at) =>
    row.map((_, series) => perMoment.map((moment) => moment[at][series])),
  );
  return { values, passedSeconds };
}

/** Creates the history of the records, with gaps where records are missing, and at most `maxPerSecond` moments a second. */
export function historyOf(records: RecordColumns<'InsDataV2'>, maxPerSecond: number): Run[] {
  const undamaged = [...records.checkSumOk.keys()].filter((index) => records.checkSumOk[index]);
  const start = startOfClock(undamaged.map((index) => records.dateTime[index]));
  const runs: Run[] = [];
  let moments: InsMoment[] = [];
  let runStart = -Infinity;
  let newest = -Infinity;

  function endRun(): void {
    if (moments.length > 0) runs.push(runOf(moments, newest - runStart));
    moments = [];
  }
  for (const index of undamaged.slice(start)) {
    const at = records.dateTime[index].getTime() / 1000;
    // Times are rounded to milliseconds, hence the tolerance.
    if (at - newest < 1 / maxPerSecond - 0.002) continue;
    if (at - newest > MAX_SILENCE_S) {
      endRun();
      if (runs.length > 0) runs.push(runOf([noMoment], at - newest));
      runStart = at;
    }
    moments.push(momentAt(records, index));
    newest = at;
  }
  endRun();
  return runs;
}
