/*
 * Turns what a calibration run found into output for the user: a 0 or 1 for each known flag, and
 * sentences that explain the raised ones. `flagTexts` looks up a function in `sentences` for each
 * raised flag and passes it the whole `Findings` object, so that the wording can depend on details
 * such as the stuck axis. Advice that belongs to no flag comes last. Both tables are constants
 * declared below `flagTexts`, so it can be called only after this module has finished loading.
 */
import { calibrationStatusTexts, StatusFlag } from '../status';
import type { AxisName } from './stuck-axis';

/** What limits or invalidates a result. */
export interface Findings {
  /** Values of `StatusFlag`. */
  readonly flags: Set<number>;
  /**
   * True for a 2D calibration, false for a 3D one. It only selects the wording of sentences and
   * raises no flag itself.
   */
  readonly isLevel: boolean;
  /** In percent. */
  coverage?: number;
  /** Why there was not enough data. */
  missing?: string;
  /** An axis whose value stayed constant although the instrument was rotating. */
  stuckAxis?: AxisName;
  /**
   * Read only if the flag `invalidResult` is set and no `stuckAxis` is given.
   */
  hasUselessError?: boolean;
  /** The surrounding field changed during the rotation. */
  isDisturbed?: boolean;
  /** The result depends on whether roll and pitch contain the mounting offset, and the data doesn't show that. */
  hasDoubtfulMounting?: boolean;
  /**
   * Like `needsSecondRound`, this adds its advice without a flag, so `info` can hold text while
   * every status is 0.
   */
  needsSoftIron?: boolean;
  needsSecondRound?: boolean;
}

/**
 * These start in lower case because they continue the sentence for the flag `notEnoughData` after
 * its colon.
 */
export const notEnoughData = {
  samples: 'the direction of the magnetic field hardly changed. Rotate the instrument while you record.',
  turn: (coverage: number) =>
    `the rotation covers ${coverage.toFixed(0)} % of the horizon. Record a full rotation in the horizontal plane.`,
  field: 'the horizontal magnetic field is too weak for a compass. Record a full rotation away from steel.',
};

/**
 * The list of flags for the result, and a text for each flag that is set. Advice can follow even if no flag is set. If
 * a text contains "AHRS", the page offers to change the AHRS mode.
 */
export function flagTexts(findings: Findings): { status: number[]; info: string[] } {
  const { flags } = findings;
  // A flag's number is its position in `status`: with three known flags and the set {0, 2}, the
  // list is [1, 0, 1]. A raised flag without an entry in `sentences` makes this call throw, and
  // the compiler doesn't notice, because that table's type accepts any number as a key.
  return {
    status: calibrationStatusTexts.map((_, flag) => (flags.has(flag) ? 1 : 0)),
    info: [
      ...[...flags].sort((a, b) => a - b).flatMap((flag) => sentences[flag](findings)),
      ...(findings.needsSoftIron ? [advice.softIron] : []),
      ...(findings.needsSecondRound ? [advice.secondRound] : []),
    ],
  };
}

const advice = {
  softIron:
    'There is soft iron distortion, which the mode "Hard iron" does not correct. Calibrate again in the mode "Hard and soft iron".',
  secondRound:
    'The instrument made fewer than two full rotations. With only one, a passing ship or crane can be mistaken for iron on the instrument. Make two full rotations to be sure.',
};

const sentences: Record<number, (findings: Findings) => string | string[]> = {
  [StatusFlag.invalidResult]: ({ stuckAxis, hasUselessError }) => {
    if (stuckAxis) {
      return `The magnetometer's ${stuckAxis} axis did not change during the rotation. Record another rotation. If this happens again, the magnetometer is probably faulty.`;
    }
    return hasUselessError
      ? 'No valid calibration was found: the typical heading error stays above 10°. Record another rotation, away from ships and steel.'
      : "No valid calibration was found: no correction makes the field equally strong in all directions, or the result is outside the instrument's limits. Record another rotation, away from ships and steel.";
  },
  [StatusFlag.notEnoughData]: ({ missing }) => `Not enough data to run estimation: ${missing}`,
  [StatusFlag.noAttitude]: ({ isLevel }) =>
    `The data contains no roll and pitch for the samples${isLevel ? ', so the tilt is assumed to be constant' : ''}. Without them, the effect of a passing ship or crane might not be noticed.`,
  // The default of 0 keeps `toFixed` from failing when no coverage was given. A coverage of 62.4
  // is shown as 62 %.
  [StatusFlag.poorCoverage]: ({ coverage = 0, isLevel }) =>
    `The samples cover only ${coverage.toFixed(0)} % of ${isLevel ? 'the horizon' : 'all directions'}. To improve the result, rotate the instrument ${isLevel ? 'through a full circle' : 'in more directions'}.`,
  // `isLevel` tells which calibration was made, so the text recommends the other one.
  [StatusFlag.otherLevelRecommended]: ({ isLevel }) =>
    isLevel
      ? 'The instrument was tilted enough for a 3D calibration, which is recommended.'
      : 'The instrument was hardly tilted. A 2D calibration is recommended.',
  [StatusFlag.levelOnly]: () =>
    'The result is valid only if the instrument is used level: the vertical values were not estimated.',
  // Both causes can apply at once. The function then returns two texts, which `flatMap` turns into
  // two entries of `info` for this single flag.
  [StatusFlag.uncertain]: ({ isDisturbed, hasDoubtfulMounting }) => {
    const causes = [
      ...(isDisturbed
        ? [
            'The magnetic field changed during the rotation. Record another rotation, away from ships and steel.',
          ]
        : []),
      ...(hasDoubtfulMounting
        ? [
            'The result depends on how the instrument is mounted, and this could not be determined from the recorded heading. Record a rotation during which the heading follows the movement.',
          ]
        : []),
    ];
    return causes.length > 0
      ? causes
      : 'The estimated values are uncertain: the samples are noisy, or they cover too few directions.';
  },
  // The 2° is plain text and nothing here compares it, so it has to agree with the limit at which
  // the flag is raised.
  [StatusFlag.largeHeadingError]: () =>
    'The typical heading error stays above 2°. AHRS mode "Hard iron" is recommended: the instrument then keeps refining the calibration while it is measuring.',
  [StatusFlag.fileIsBetter]: () =>
    'The calibration in the file gives a smaller typical heading error than the new one.',
  [StatusFlag.invalidConfiguration]: () =>
    'The initial values are incomplete or not valid. Choose another source for them.',
  [StatusFlag.unequalLengths]: () => 'The data is damaged: its columns differ in length.',
};
