import type { CalibrationOutData } from '../types';
import { ballCoverage, levelCoverage } from './coverage';
import type { Samples } from './samples';
import type { Surface } from './surface';
import { correctedFields, horizontalParts, lengthsOf, meanAndSpread } from './vectors';

type Iron = Omit<Surface, 'radius'>;
type Description = Pick<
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
  ironOfFile: Iron,
  level: { isLevel: boolean; hasAttitude: boolean },
): Description {
  const now = describe(samples, iron, level);
  const before = describe(samples, ironOfFile, level);
  return {
    stats2D: now.stats2D,
    stats3D: now.stats3D,
    stats2DFile: before.stats2D,
    stats3DFile: before.stats3D,
    magcalX: listOf(now.fields, 0, 3),
    magcalY: listOf(now.fields, 1, 3),
    magcalZ: listOf(now.fields, 2, 3),
    calTime: listOf(samples.time),
    stdDegError: now.headingError,
    stdDegErrorFile: before.headingError,
  };
}

function describe(samples: Samples, iron: Iron, level: { isLevel: boolean; hasAttitude: boolean }) {
  const fields = correctedFields(samples, iron);
  const horizontal = horizontalParts(fields, samples.down);
  const [lengths, levelLengths] = [lengthsOf(fields), lengthsOf(horizontal)];
  // Iron that makes the field longer and shorter on the way round turns the heading by the same share of it.
  const { mean, spread } = meanAndSpread(level.isLevel || level.hasAttitude ? levelLengths : lengths);
  return {
    fields,
    stats2D: { coverage: levelCoverage(horizontal, samples.down), norm: listOf(levelLengths) },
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
