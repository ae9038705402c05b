import { StatusFlag } from '../status';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Triple } from '../types';
import { withAttitude, withOneDown } from './attitude';
import type { Fit } from './fit';
import { flagTexts, notEnoughData, type Findings } from './info';
import { hasEqualLengths, isSound, orIdentity, samplesOf } from './input';
import { flat, principalAxes, unflat } from './matrices';
import { describeSamples } from './result';
import { evenChoice, picked, type Samples } from './samples';
import { solve } from './solve';
import type { Surface } from './surface';
import { covarianceOf } from './vectors';

const fewestSamples = 100;
const cubeGauss = 0.02;
/** Smallest part of the samples' extent, against the largest, with which all three axes can be told apart. */
const extentFor3D = 0.03;
const leastExtentFor3D = 0.003;
const leastLevelCoverage = 30;
const leastHorizontalGauss = 0.05;
/** What the instrument accepts. */
const hardIronLimit = 1;
const softIronLimit = 2;

/** Estimates hard and soft iron from a recorded turn. What speaks against the result stands in its flags. */
export function estimateIron(inData: CalibrationInData, given: CalibrationConfig): CalibrationOutData {
  const config = { ...given, siInit: orIdentity(given.siInit), siFile: orIdentity(given.siFile) };
  const isLevelForced = config.calibrationLevel === 1;
  if (!hasEqualLengths(inData)) return refused(StatusFlag.unequalLengths, isLevelForced);
  if (!isSound(config)) return refused(StatusFlag.invalidConfiguration, isLevelForced);

  const recorded = samplesOf(inData);
  const withKnownAttitude = recorded.count > 0 ? withAttitude(recorded, inData) : undefined;
  const usable = withKnownAttitude ?? recorded;
  const choice = evenChoice(usable.field, cubeGauss);
  const { values: extents, smallest } = principalAxes(covarianceOf(picked(usable, choice).field));
  const flatness = extents[0] / extents[2];
  const suits3D = flatness >= extentFor3D;
  const isLevel = isLevelForced || (config.calibrationLevel !== 0 && !suits3D);
  const samples = withKnownAttitude ?? withOneDown(recorded, upright(smallest));

  const findings: Findings = { flags: new Set(), isLevel };
  if (!withKnownAttitude) findings.flags.add(StatusFlag.noAttitude);
  if (isLevel === suits3D) findings.flags.add(StatusFlag.otherLevelRecommended);
  if (isLevel) findings.flags.add(StatusFlag.levelOnly);

  if (choice.length < fewestSamples) {
    findings.missing = notEnoughData.samples;
    return answer(findings, picked(samples, choice), config);
  }
  const canBeSolved = isLevel || flatness >= leastExtentFor3D;
  const solution = canBeSolved
    ? solve(samples, choice, config, { isLevel, hasAttitude: usable !== recorded })
    : undefined;
  return answer(findings, solution?.samples ?? picked(samples, choice), config, solution?.fit);
}

const upright = (direction: Triple): Triple =>
  direction[2] < 0 ? [-direction[0], -direction[1], -direction[2]] : direction;

function refused(flag: number, isLevel: boolean): CalibrationOutData {
  const nothing = () => ({ coverage: 0, norm: [] });
  return {
    ...flagTexts({ flags: new Set([flag]), isLevel }),
    estLevel: isLevel ? 1 : 0,
    stats2D: nothing(),
    stats3D: nothing(),
    stats2DFile: nothing(),
    stats3DFile: nothing(),
    magcalX: [],
    magcalY: [],
    magcalZ: [],
    calTime: [],
  };
}

function answer(
  findings: Findings,
  samples: Samples,
  config: CalibrationConfig,
  fit?: Fit,
): CalibrationOutData {
  const { flags, isLevel } = findings;
  const initial = { hardIron: config.hiInit, softIron: flat(config.siInit) };
  const file = { hardIron: config.hiFile, softIron: flat(config.siFile) };
  const description = describeSamples(samples, fit?.surface ?? initial, file, {
    isLevel,
    hasAttitude: !flags.has(StatusFlag.noAttitude),
  });
  findings.coverage = (isLevel ? description.stats2D : description.stats3D).coverage;
  if (fit && isLevel) findings.missing = missingInTurn(findings.coverage, fit.surface);
  if (findings.missing) {
    flags.add(StatusFlag.notEnoughData);
    flags.delete(StatusFlag.levelOnly); // there is no result that could be valid for anything
    const { stdDegError: _unknown, ...rest } = description;
    return { ...flagTexts(findings), estLevel: isLevel ? 1 : 0, ...rest };
  }
  if (!fit || !isAccepted(fit.surface)) flags.add(StatusFlag.invalidResult);
  if (fit) judge(findings, fit, description);
  return {
    ...(fit && { hi: fit.surface.hardIron, si: unflat(fit.surface.softIron) }),
    ...flagTexts(findings),
    estLevel: isLevel ? 1 : 0,
    ...description,
  };
}

function missingInTurn(coverage: number, { radius }: Surface): string | undefined {
  if (coverage < leastLevelCoverage) return notEnoughData.turn(coverage);
  return radius < leastHorizontalGauss ? notEnoughData.field : undefined;
}

const isAccepted = ({ hardIron, softIron }: Surface) =>
  hardIron.every((value) => Math.abs(value) <= hardIronLimit) &&
  softIron.every((value) => Math.abs(value) <= softIronLimit);

function judge(
  { flags, isLevel, coverage = 0 }: Findings,
  { hardIronErrors, softIronErrors }: Fit,
  { stdDegError = 0, stdDegErrorFile = 0 }: Partial<CalibrationOutData>,
): void {
  if (coverage < (isLevel ? 75 : 20)) flags.add(StatusFlag.poorCoverage);
  if (Math.max(...hardIronErrors) > 0.003 || Math.max(...softIronErrors) > 0.01)
    flags.add(StatusFlag.uncertain);
  if (stdDegError > 2) flags.add(StatusFlag.largeHeadingError);
  if (stdDegErrorFile < stdDegError) flags.add(StatusFlag.fileIsBetter);
}
