import { StatusFlag } from '../status';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Triple } from '../types';
import { assessResult } from './assess-result';
import { withAttitude, withCommonDownVector } from './attitude';
import { describeSamples } from './describe-samples';
import { fitIronTwice } from './fit-iron';
import { flagTexts, notEnoughData, type Findings } from './flag-texts';
import { hasEqualLengths, ironOfFile, isValidConfig, orIdentity, samplesOf } from './input';
import { flat, principalAxes, unflat } from './matrices';
import { dependsOnMounting, toMagnetometerAxes, possibleMountings, recordedMounting } from './mounting';
import { pickEvenlySpread, picked } from './samples';
import { stuckAxis } from './stuck-axis';
import { covarianceOf } from './vectors';

const minSamples = 100;
/** Edge of the cubes in which samples are counted, so that all directions have a similar weight. */
const cubeGauss = 0.02;
/**
 * Flatness is the samples' smallest variance along any direction, divided by the largest: 0 if they lie in a plane, and
 * 1 if they are spread evenly around a sphere. From the first limit on, a 3D calibration is recommended; below the
 * second one, it is not possible.
 */
const recommendedFlatnessFor3D = 0.03;
const minFlatnessFor3D = 0.003;

/**
 * Estimates hard and soft iron from a recorded rotation: fits an ellipsoid to the magnetometer's samples or, in a level
 * (2D) calibration, an ellipse to their horizontal parts. The result's flags and texts say what limits the result.
 */
export function estimateIron(inData: CalibrationInData, given: CalibrationConfig): CalibrationOutData {
  const config = { ...given, siInit: orIdentity(given.siInit) };
  const ironInUse = ironOfFile(config);
  const isLevelForced = config.calibrationLevel === 1;
  if (!hasEqualLengths(inData)) return emptyResult(StatusFlag.unequalLengths, isLevelForced);
  if (!isValidConfig(config)) return emptyResult(StatusFlag.invalidConfiguration, isLevelForced);

  const recorded = samplesOf(inData);
  const withKnownAttitude = recorded.count > 0 ? withAttitude(recorded, inData) : undefined;
  const usable = withKnownAttitude ?? recorded;
  const choice = pickEvenlySpread(usable.field, cubeGauss);
  const chosen = picked(usable, choice);
  const { eigenvalues: variances, smallestAxis } = principalAxes(covarianceOf(chosen.field));
  const flatness = variances[0] / variances[2];
  const suits3D = flatness >= recommendedFlatnessFor3D;
  const isLevel = isLevelForced || (config.calibrationLevel !== 0 && !suits3D);

  const before: Findings = { flags: new Set(), isLevel };
  if (!withKnownAttitude) before.flags.add(StatusFlag.noAttitude);
  if (isLevel === suits3D) before.flags.add(StatusFlag.otherLevelRecommended);
  if (isLevel) before.flags.add(StatusFlag.levelOnly);

  // Without an attitude, the vertical is taken to be the direction in which the field changed least.
  let samples = withCommonDownVector(recorded, pointingDown(smallestAxis));
  if (withKnownAttitude) {
    const mountings = possibleMountings(config);
    const mounting = recordedMounting(chosen, mountings, ironInUse);
    samples = toMagnetometerAxes(withKnownAttitude, mounting);
    before.hasDoubtfulMounting = isLevel && !mounting && dependsOnMounting(chosen, mountings, config);
  }
  before.stuckAxis = stuckAxis(samples);
  if (chosen.count < minSamples) before.missing = notEnoughData.samples;
  const canBeSolved = !before.missing && (isLevel || flatness >= minFlatnessFor3D);
  const solution = canBeSolved ? fitIronTwice(samples, choice, config, isLevel) : undefined;
  const { hardIron, softIron } = solution?.fit.surface ?? initialIron(config);
  const description = describeSamples(
    solution?.samples ?? picked(samples, choice),
    { hardIron, softIron },
    ironInUse,
    { isLevel, hasAttitude: withKnownAttitude !== undefined },
  );
  const findings = assessResult(before, { samples, solution, description, config });
  const hasResult = solution && !findings.missing;
  return {
    ...(hasResult && { hi: hardIron, si: unflat(softIron) }),
    ...flagTexts(findings),
    estLevel: isLevel ? 1 : 0,
    ...description,
    ...(findings.missing && { stdDegError: undefined }),
  };
}

const initialIron = ({ hiInit, siInit }: CalibrationConfig) => ({ hardIron: hiInit, softIron: flat(siInit) });

/** An axis has two directions; this returns the one that points down in an instrument that is not upside down. */
const pointingDown = (axis: Triple): Triple => (axis[2] < 0 ? [-axis[0], -axis[1], -axis[2]] : axis);

/** The result for input that can't be used. */
function emptyResult(flag: number, isLevel: boolean): CalibrationOutData {
  const noStatistics = () => ({ coverage: 0, norm: [] });
  return {
    ...flagTexts({ flags: new Set([flag]), isLevel }),
    estLevel: isLevel ? 1 : 0,
    stats2D: noStatistics(),
    stats3D: noStatistics(),
    stats2DFile: noStatistics(),
    stats3DFile: noStatistics(),
    magcalX: [],
    magcalY: [],
    magcalZ: [],
    calTime: [],
  };
}
