import { isLargerError, StatusFlag } from '../status';
import type { CalibrationConfig } from '../types';
import { disturbance, remainder } from './disturbance';
import { notEnoughData, type Findings } from './info';
import type { Description } from './result';
import { hasSecondRound } from './rounds';
import type { Samples } from './samples';
import type { Solution } from './solve';
import type { Surface } from './surface';
import { correctedFields, levelled } from './vectors';

const minLevelCoverage = 30;
const minHorizontalGauss = 0.05;
/** What the instrument accepts. */
const hardIronLimit = 1;
const softIronLimit = 2;
/** Typical heading errors, in degrees: from here on the result is doubtful, or none at all. */
const largeError = 2;
const uselessError = 10;
/** What may move the heading besides noise, in degrees. Clean turns stay far below it. */
const maxRemainder = 0.4;
/** The same in the mode "Hard iron", where a little soft iron always stays. */
const maxSoftIron = 0.6;

interface Evidence {
  /** All of them, and in the solution those that it was made from. */
  samples: Samples;
  solution: Solution | undefined;
  description: Description;
  config: CalibrationConfig;
}

/** Finds what speaks against a result. */
export function judge(findings: Findings, evidence: Evidence): void {
  const { flags, isLevel, stuckAxis } = findings;
  const { samples, solution, description, config } = evidence;
  const { stdDegError = 0, stdDegErrorFile } = description;
  findings.coverage = (isLevel ? description.stats2D : description.stats3D).coverage;
  if (stuckAxis) {
    flags.add(StatusFlag.invalidResult);
    flags.delete(StatusFlag.levelOnly); // there is no result that could hold for anything
    return;
  }
  if (solution && isLevel) findings.missing = missingInTurn(findings.coverage, solution.fit.surface);
  if (findings.missing) {
    flags.add(StatusFlag.notEnoughData);
    flags.delete(StatusFlag.levelOnly);
    return;
  }
  findings.hasUselessError = stdDegError > uselessError;
  if (!solution || !isAccepted(solution.fit.surface) || findings.hasUselessError) {
    flags.add(StatusFlag.invalidResult);
  }
  if (!solution) return;

  if (findings.coverage < (isLevel ? 75 : 20)) flags.add(StatusFlag.poorCoverage);
  // With a wrong vertical, each sway would look like a change of the field.
  const isVerticalKnown = !flags.has(StatusFlag.noAttitude) && !findings.hasDoubtfulMounting;
  findings.isDisturbed = isVerticalKnown && disturbance(solution, config, isLevel) > maxRemainder;
  const { hardIronErrors, softIronErrors } = solution.fit;
  const isNoisy = Math.max(...hardIronErrors) > 0.003 || Math.max(...softIronErrors) > 0.01;
  if (isNoisy || findings.isDisturbed || findings.hasDoubtfulMounting) flags.add(StatusFlag.uncertain);
  if (flags.has(StatusFlag.invalidResult)) return;

  findings.needsSoftIron =
    config.calibrationMode === 0 &&
    !isLevel &&
    isVerticalKnown &&
    !findings.isDisturbed &&
    remainder(solution.samples, solution.fit.surface) > maxSoftIron;
  // This flag recommends an AHRS mode that goes on estimating, which helps against none of the causes above.
  const hasCause = findings.isDisturbed || findings.hasDoubtfulMounting || findings.needsSoftIron;
  if (stdDegError > largeError && !hasCause) flags.add(StatusFlag.largeHeadingError);
  if (isLargerError(stdDegError, stdDegErrorFile)) flags.add(StatusFlag.fileIsBetter);
  findings.needsSecondRound =
    isLevel && !hasSecondRound(levelled(correctedFields(samples, solution.fit.surface), samples.down));
}

function missingInTurn(coverage: number, { radius }: Surface): string | undefined {
  if (coverage < minLevelCoverage) return notEnoughData.turn(coverage);
  return radius < minHorizontalGauss ? notEnoughData.field : undefined;
}

const isAccepted = ({ hardIron, softIron }: Surface) =>
  hardIron.every((value) => Math.abs(value) <= hardIronLimit) &&
  softIron.every((value) => Math.abs(value) <= softIronLimit);
