import type { CalibrationOutData } from '../types';
import { ballCoverage, levelCoverage } from './coverage';
import type { Samples } from './samples';
import type { Iron } from './surface';
import { correctedFields, horizontalParts, lengthsOf, levelled, meanAndSpread } from './vectors';

export type Description = Pick<
  CalibrationOutData,
  | 'stats2D'
  | 'stats3D'
  | 'stats2DFile'
  | 'stats3DFile'
  | 'magcalX'
  | 'magcalY'
  | 'magcalZ'
  | 'calTime'
  | 'stdDegError'
  | 'stdDegErrorFile'
>;

/** What the samples look like with the new calibration, and with the one of the file. */
export function describeSamples(
  samples: Samples,
  iron: Iron,
  ironOfFile: Iron | undefined,
  level: { isLevel: boolean; hasAttitude: boolean },
): Description {
  const now = describe(samples, iron, level);
  const before = ironOfFile && describe(samples, ironOfFile, level);
  // Each seen as the estimation does, or a sway would draw the circle of a level turn out into a ring.
  const seen = level.isLevel ? now.levelFields : now.fields;
  return {
    stats2D: now.stats2D,
    stats3D: now.stats3D,
    stats2DFile: before?.stats2D,
    stats3DFile: before?.stats3D,
    magcalX: listOf(seen, 0, 3),
    magcalY: listOf(seen, 1, 3),
    magcalZ: listOf(seen, 2, 3),
    calTime: listOf(samples.time),
    stdDegError: now.headingError,
    stdDegErrorFile: before?.headingError,
  };
}

function describe(samples: Samples, iron: Iron, level: { isLevel: boolean; hasAttitude: boolean }) {
  const fields = correctedFields(samples, iron);
  const levelFields = levelled(fields, samples.down);
  const [lengths, levelLengths] = [lengthsOf(fields), lengthsOf(horizontalParts(fields, samples.down))];
  // Iron that makes the field longer and shorter on the way round turns the heading by the same share of it.
  const { mean, spread } = meanAndSpread(level.isLevel || level.hasAttitude ? levelLengths : lengths);
  return {
    fields,
    levelFields,
    stats2D: { coverage: levelCoverage(levelFields), norm: listOf(levelLengths) },
    stats3D: { coverage: ballCoverage(fields), norm: listOf(lengths) },
    headingError: samples.count > 0 ? (Math.atan2(spread, mean) * 180) / Math.PI : undefined,
  };
}

/** Plain lists, since JSON knows no others. */
function listOf(values: Float64Array, start = 0, step = 1): number[] {
  const list: number[] = [];
  for (let at = start; at < values.length; at += step) list.push(values[at]);
  return list;
}
