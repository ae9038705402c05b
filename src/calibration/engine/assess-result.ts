import { isLargerError, StatusFlag } from '../status';
import type { CalibrationConfig } from '../types';
import type { Description } from './describe-samples';
import { disturbance, remainingHeadingError } from './disturbance';
import type { Solution } from './fit-iron';
import { notEnoughData, type Findings } from './flag-texts';
import { hasSecondRound } from './has-second-round';
import type { Samples } from './samples';
import type { Surface } from './surface';
import { correctedFields, leveled } from './vectors';

/** Minimum coverage in percent: for any level result, for a good level result, and for a good 3D result. */
const minLevelCoverage = 30;
const goodLevelCoverage = 75;
const good3DCoverage = 20;
/** In a weaker horizontal field, a level calibration has no result. */
const minHorizontalGauss = 0.05;
/** Greatest values that the instrument accepts: hard iron in gauss, and the soft iron's terms. */
const maxHardIron = 1;
const maxSoftIron = 2;
/** Above these typical heading errors, in degrees, the result is doubtful, or not valid. */
const largeHeadingError = 2;
const uselessHeadingError = 10;
/** Above these standard errors, the result is uncertain: hard iron in gauss, and the soft iron's terms. */
const largeHardIronError = 0.003;
const largeSoftIronError = 0.01;
/** Greatest heading error, in degrees, that is not taken for a disturbance. Undisturbed rotations stay far below it. */
const maxDisturbance = 0.4;
/** Greatest heading error, in degrees, for which the mode "Hard iron" suffices: a little soft iron always remains. */
const maxErrorFromSoftIron = 0.6;

interface Evidence {
  /** All samples with a known attitude. The solution contains the ones to which the iron was fitted. */
  samples: Samples;
  solution: Solution | undefined;
  description: Description;
  config: CalibrationConfig;
}

/** Adds the findings about the result to the findings from before the estimation. */
export function assessResult(before: Findings, evidence: Evidence): Findings {
  const { isLevel, stuckAxis } = before;
  const { samples, solution, description, config } = evidence;
  const { stdDegError = 0, stdDegErrorFile } = description;
  const flags = new Set(before.flags);
  const findings: Findings = {
    ...before,
    flags,
    coverage: (isLevel ? description.stats2D : description.stats3D).coverage,
  };
  if (stuckAxis) {
    flags.add(StatusFlag.invalidResult);
    flags.delete(StatusFlag.levelOnly); // it would say that the result is valid for level operation
    return findings;
  }
  if (solution && isLevel) {
    findings.missing = missingForLevelResult(findings.coverage!, solution.fit.surface);
  }
  if (findings.missing) {
    flags.add(StatusFlag.notEnoughData);
    flags.delete(StatusFlag.levelOnly);
    return findings;
  }
  findings.hasUselessError = stdDegError > uselessHeadingError;
  if (!solution || !isAccepted(solution.fit.surface) || findings.hasUselessError) {
    flags.add(StatusFlag.invalidResult);
  }
  if (!solution) return findings;

  if (findings.coverage! < (isLevel ? goodLevelCoverage : good3DCoverage)) flags.add(StatusFlag.poorCoverage);
  // With a wrong vertical, every sway would look like a change of the field.
  const isVerticalKnown = !flags.has(StatusFlag.noAttitude) && !findings.hasDoubtfulMounting;
  findings.isDisturbed = isVerticalKnown && disturbance(solution, config, isLevel) > maxDisturbance;
  const { hardIronErrors, softIronErrors } = solution.fit;
  const isNoisy =
    Math.max(...hardIronErrors) > largeHardIronError || Math.max(...softIronErrors) > largeSoftIronError;
  if (isNoisy || findings.isDisturbed || findings.hasDoubtfulMounting) flags.add(StatusFlag.uncertain);
  if (flags.has(StatusFlag.invalidResult)) return findings;

  findings.needsSoftIron =
    config.calibrationMode === 0 &&
    !isLevel &&
    isVerticalKnown &&
    !findings.isDisturbed &&
    remainingHeadingError(solution.samples, solution.fit.surface) > maxErrorFromSoftIron;
  // This flag recommends an AHRS mode that keeps refining the calibration, which doesn't help against these causes.
  const hasCause = findings.isDisturbed || findings.hasDoubtfulMounting || findings.needsSoftIron;
  if (stdDegError > largeHeadingError && !hasCause) flags.add(StatusFlag.largeHeadingError);
  if (isLargerError(stdDegError, stdDegErrorFile)) flags.add(StatusFlag.fileIsBetter);
  findings.needsSecondRound =
    isLevel && !hasSecondRound(leveled(correctedFields(samples, solution.fit.surface), samples.down));
  return findings;
}

/** Why the data is not enough for a level calibration, or undefined if it is. */
function missingForLevelResult(coverage: number, { radius }: Surface): string | undefined {
  if (coverage < minLevelCoverage) return notEnoughData.turn(coverage);
  return radius < minHorizontalGauss ? notEnoughData.field : undefined;
}

const isAccepted = ({ hardIron, softIron }: Surface) =>
  hardIron.every((value) => Math.abs(value) <= maxHardIron) &&
  softIron.every((value) => Math.abs(value) <= maxSoftIron);
