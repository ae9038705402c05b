import type { CalibrationOutData } from '../types';
import { ballCoverage, levelCoverage } from './coverage';
import type { Samples } from './samples';
import type { Iron } from './surface';
import { correctedFields, horizontalParts, lengthsOf, leveled, meanAndDeviation } from './vectors';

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

/** The samples' statistics with the new calibration and, if it is known, with the one of the file. */
export function describeSamples(
  samples: Samples,
  iron: Iron,
  ironOfFile: Iron | undefined,
  level: { isLevel: boolean; hasAttitude: boolean },
): Description {
  const now = describe(samples, iron, level);
  const before = ironOfFile && describe(samples, ironOfFile, level);
  // Without the levelling, swaying would widen the circle of a level rotation into a ring.
  const shown = level.isLevel ? now.levelFields : now.fields;
  return {
    stats2D: now.stats2D,
    stats3D: now.stats3D,
    stats2DFile: before?.stats2D,
    stats3DFile: before?.stats3D,
    magcalX: listOf(shown, 0, 3),
    magcalY: listOf(shown, 1, 3),
    magcalZ: listOf(shown, 2, 3),
    calTime: listOf(samples.time),
    stdDegError: now.headingError,
    stdDegErrorFile: before?.headingError,
  };
}

function describe(samples: Samples, iron: Iron, level: { isLevel: boolean; hasAttitude: boolean }) {
  const fields = correctedFields(samples, iron);
  const levelFields = leveled(fields, samples.down);
  const [lengths, levelLengths] = [lengthsOf(fields), lengthsOf(horizontalParts(fields, samples.down))];
  // Iron changes the field's strength and its direction by the same share, so the strength shows the heading error.
  const { mean, deviation } = meanAndDeviation(level.isLevel || level.hasAttitude ? levelLengths : lengths);
  return {
    fields,
    levelFields,
    stats2D: { coverage: levelCoverage(levelFields), norm: listOf(levelLengths) },
    stats3D: { coverage: ballCoverage(fields), norm: listOf(lengths) },
    headingError: samples.count > 0 ? (Math.atan2(deviation, mean) * 180) / Math.PI : undefined,
  };
}

/** Every `step`th value as a plain array, because JSON has no typed arrays. */
function listOf(values: Float64Array, start = 0, step = 1): number[] {
  const list: number[] = [];
  for (let at = start; at < values.length; at += step) list.push(values[at]);
  return list;
}
