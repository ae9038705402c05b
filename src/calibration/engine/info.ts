/*
 * Builds the status list and the explanations that go with a calibration result. The caller
 * collects its findings in one object, and `flagTexts` translates them: the set of flags decides
 * which sentences appear, while the other fields only vary their wording or, in two cases, add
 * advice at the end. The texts are plain constants, except where a number, an axis or the kind of
 * calibration has to be filled in.
 */
import { calibrationStatusTexts, StatusFlag } from '../status';
import type { AxisName } from './stuck-axis';

export interface Findings {
  /**
   * The reference is fixed, but the set itself can still grow, so flags can be added until
   * `flagTexts` is called.
   */
  readonly flags: Set<number>;
  readonly isLevel: boolean;
  /** In percent. */
  coverage?: number;
  /** Why there was not enough data. */
  missing?: string;
  /** One that kept its value while the instrument turned. */
  stuckAxis?: AxisName;
  hasUselessError?: boolean;
  /** Something changed the field during the turn. */
  isDisturbed?: boolean;
  /** Nothing shows whether roll and pitch contain the mounting offset, and the result depends on it. */
  hasDoubtfulMounting?: boolean;
  /**
   * Adds advice whether or not a flag is raised, as `needsSecondRound` does.
   */
  needsSoftIron?: boolean;
  needsSecondRound?: boolean;
}

export const notEnoughData = {
  samples: 'the field hardly changed its direction. Record while the instrument turns.',
  // Expects percent, not a share of 1: 71.6 is shown as 72 %, but 0.716 would be shown as 1 %.
  turn: (coverage: number) =>
    `the turn covers ${coverage.toFixed(0)} % of the horizon. Record a full turn in the horizontal plane.`,
  field: 'the horizontal field is too weak for a compass. Record away from steel, with a full turn.',
};

/**
 * The flags, and a reason for each that is raised. Whoever reads "AHRS" there offers to change its mode. A turn can be
 * good as far as anybody sees, and another one still worth it.
 */
export function flagTexts(findings: Findings): { status: number[]; info: string[] } {
  const { flags } = findings;
  // The numeric comparison matters: without it, `sort` compares numbers as strings and would put
  // flag 10 before flag 2. The spread makes an array of the set first, so the caller's set stays
  // as it is.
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
    'The instrument has soft iron, which the mode "Hard iron" leaves there. Calibrate again in the mode "Hard and soft iron".',
  secondRound:
    'The instrument turned less than two rounds. In one round, a ship or crane that passes can look like iron of the instrument. Turn two rounds to be sure.',
};

/**
 * Keyed by flag number. Each function returns one text or a list of them, and an empty list would
 * leave a raised flag without a reason.
 */
const sentences: Record<number, (findings: Findings) => string | string[]> = {
  [StatusFlag.invalidResult]: ({ stuckAxis, hasUselessError }) => {
    // Checked first, so a stuck axis hides the other two explanations even if `hasUselessError` is
    // set too.
    if (stuckAxis) {
      return `The magnetometer's ${stuckAxis} axis kept one value while the instrument turned. Record another turn. If it happens again, the magnetometer is broken.`;
    }
    return hasUselessError
      ? 'No valid calibration was found: the typical heading error stays above 10°. Turn again, away from ships and steel.'
      : 'No valid calibration was found: the samples fit no field of one strength, or the result is more than the instrument accepts.';
  },
  // `missing` is inserted unchanged, so it has to be set whenever this flag is raised.
  [StatusFlag.notEnoughData]: ({ missing }) => `Not enough data to run estimation: ${missing}`,
  [StatusFlag.noAttitude]: ({ isLevel }) =>
    `The data holds no roll and pitch for the samples${isLevel ? ', so the instrument is taken to have kept its tilt' : ''}. Without them, a ship or crane that passes can stay unnoticed.`,
  [StatusFlag.poorCoverage]: ({ coverage = 0, isLevel }) =>
    `The samples cover only ${coverage.toFixed(0)} % of ${isLevel ? 'the horizon' : 'all directions'}. A fuller turn gives a better result.`,
  [StatusFlag.otherLevelRecommended]: ({ isLevel }) =>
    isLevel
      ? 'The instrument was tilted enough for a 3D calibration, which is recommended.'
      : 'The instrument was hardly tilted. A 2D calibration is recommended.',
  [StatusFlag.levelOnly]: () =>
    'The result holds for an instrument that is used level: the vertical values were not estimated.',
  [StatusFlag.uncertain]: ({ isDisturbed, hasDoubtfulMounting }) => {
    // Without any cause the list is empty, with both it has two texts, the disturbance first.
    const causes = [
      ...(isDisturbed
        ? ['The field changed while the instrument turned. Turn again, away from ships and steel.']
        : []),
      ...(hasDoubtfulMounting
        ? [
            'The recorded heading does not show how the instrument is mounted, and the result depends on it. Record a turn with a heading that follows it.',
          ]
        : []),
    ];
    // An empty array is truthy in JavaScript, so the length has to be tested for the general text
    // to appear.
    return causes.length > 0
      ? causes
      : 'The estimated values are uncertain: the samples are noisy, or they cover too few directions.';
  },
  // The one text here that contains "AHRS", which readers of `info` look for. Keep the word when
  // rewording this, and keep it out of the other texts.
  [StatusFlag.largeHeadingError]: () =>
    'The typical heading error stays above 2°. AHRS mode "Hard iron" is recommended, with which the instrument goes on estimating while it measures.',
  [StatusFlag.fileIsBetter]: () =>
    'The calibration in the file gives a smaller typical heading error than the new one.',
  [StatusFlag.invalidConfiguration]: () =>
    'The initial values are incomplete or not valid. Choose another source for them.',
  [StatusFlag.unequalLengths]: () => 'The data is damaged: its lists differ in length.',
};
