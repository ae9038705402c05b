/*
 * Turns recorded magnetometer and attitude columns into hard and soft iron, or into a result with
 * empty lists if the input can't be used. A thinned selection of the samples decides between a
 * level and a 3D fit, and the same selection is handed to the solver. One findings object collects
 * flags on the way and becomes texts at the end, after the judging. Without a solution the initial
 * iron is described instead, and the result carries neither hi nor si.
 */
import { StatusFlag } from '../status';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Triple } from '../types';
import { withAttitude, withCommonDownVector } from './attitude';
import { flagTexts, notEnoughData, type Findings } from './info';
import { hasEqualLengths, ironOfFile, isSound, orIdentity, samplesOf } from './input';
import { judge } from './assess-result';
import { flat, principalAxes, unflat } from './matrices';
import { dependsOnMounting, mounted, possibleMountings, recordedMounting } from './mounting';
import { describeSamples } from './result';
import { pickEvenlySpread, picked } from './samples';
import { solve } from './solve';
import { stuckAxis } from './stuck-axis';
import { covarianceOf } from './vectors';

/**
 * Counted after thinning: 5000 recorded samples that leave 80 picked ones are still too few.
 */
const minSamples = 100;
const cubeGauss = 0.02;
/** Smallest part of the samples' extent, against the largest, with which all three axes can be told apart. */
const extentFor3D = 0.03;
const leastExtentFor3D = 0.003;

/** Estimates hard and soft iron from a recorded turn. What speaks against the result stands in its flags. */
export function estimateIron(inData: CalibrationInData, given: CalibrationConfig): CalibrationOutData {
  const config = { ...given, siInit: orIdentity(given.siInit) };
  const ironThen = ironOfFile(config);
  // 1 forces a level fit and 0 forces 3D; with other values the samples' flatness decides.
  const isLevelForced = config.calibrationLevel === 1;
  if (!hasEqualLengths(inData)) return refused(StatusFlag.unequalLengths, isLevelForced);
  if (!isSound(config)) return refused(StatusFlag.invalidConfiguration, isLevelForced);

  const recorded = samplesOf(inData);
  const withKnownAttitude = recorded.count > 0 ? withAttitude(recorded, inData) : undefined;
  const usable = withKnownAttitude ?? recorded;
  // These indices are used again on the samples in their final axes, so the steps in between must
  // keep the samples' number and order.
  const choice = pickEvenlySpread(usable.field, cubeGauss);
  const few = picked(usable, choice);
  const { values: extents, smallest } = principalAxes(covarianceOf(few.field));
  const flatness = extents[0] / extents[2];
  const suits3D = flatness >= extentFor3D;
  const isLevel = isLevelForced || (config.calibrationLevel !== 0 && !suits3D);

  const findings: Findings = { flags: new Set(), isLevel };
  if (!withKnownAttitude) findings.flags.add(StatusFlag.noAttitude);
  // True just when a forced level contradicts the samples. With calibrationLevel 0 and a flatness
  // of 0.01, both sides are false and the flag is set, yet 3D is still tried because 0.01 is above
  // 0.003.
  if (isLevel === suits3D) findings.flags.add(StatusFlag.otherLevelRecommended);
  if (isLevel) findings.flags.add(StatusFlag.levelOnly);

  // Stands in for a measured vertical, and is replaced below if the attitude is known.
  let samples = withCommonDownVector(recorded, upright(smallest));
  if (withKnownAttitude) {
    const mountings = possibleMountings(config);
    const found = recordedMounting(few, mountings, ironThen);
    samples = mounted(withKnownAttitude, found);
    findings.hasDoubtfulMounting = isLevel && !found && dependsOnMounting(few, mountings, config);
  }
  findings.stuckAxis = stuckAxis(samples);
  if (few.count < minSamples) findings.missing = notEnoughData.samples;
  const canBeSolved = !findings.missing && (isLevel || flatness >= leastExtentFor3D);
  const solution = canBeSolved ? solve(samples, choice, config, isLevel) : undefined;
  const { hardIron, softIron } = solution?.fit.surface ?? initialIron(config);
  const description = describeSamples(
    solution?.samples ?? picked(samples, choice),
    { hardIron, softIron },
    ironThen,
    { isLevel, hasAttitude: withKnownAttitude !== undefined },
  );
  // The return value isn't used, so the findings object carries the verdict. Its missing field
  // must be read after this call, because it can withhold hi and si.
  judge(findings, { samples, solution, description, config });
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

/**
 * Flips by the sign of z: [0.1, 0.2, -0.9] becomes [-0.1, -0.2, 0.9]. A z of 0 leaves the
 * direction as it is.
 */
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
