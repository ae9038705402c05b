/*
 * Simulates recordings of a compass whose hard iron is already corrected, lets `estimateIron`
 * calibrate it again and compares the outcome with what the kind of turn allows. Each row of
 * `turns` gives a motion with its disturbances, settings and the expected message. The test adds
 * random iron and noise, passes the options to `recordTurn` and matches what it keeps of
 * `result.info` against the row's pattern. Only rows marked `good` go on to compare the heading
 * error of the new iron with that of the iron in use.
 */
import { expect, test } from 'vitest';
import { summarizeCalibrationStatus } from '../status';
import {
  configured,
  headingErrorInUse,
  randomNumbers,
  recordTurn,
  rotation,
  turnEveryWay,
  type Iron,
  type TurnOptions,
} from '../turn.test-support';
import { identityMatrix, type CalibrationConfig, type Matrix3, type Triple } from '../types';
import { estimateIron } from './estimate-iron';
import { multiply } from './matrices';

/** A level turn with the given number of full rotations, with trim and waves. */
const rounds =
  (count: number): TurnOptions['attitude'] =>
  (share) => ({
    roll: -2 + 2 * Math.sin(110 * count * share),
    pitch: 3 + 1.5 * Math.cos(73 * count * share),
    heading: 20 + 360 * count * share,
  });
/** Like an instrument that is rotated by hand. */
const byHand: TurnOptions['attitude'] = (share) => ({
  roll: 120 * Math.sin(17 * share),
  pitch: 50 * Math.sin(29 * share),
  heading: 1500 * share,
});

/** The field of a passing ship, which is nearest at `middle`. Both `middle` and `width` are parts of the turn. */
const ship =
  (gauss: number, middle: number, width: number): TurnOptions['passing'] =>
  (share) => {
    // With `ship(0.02, 0.3, 0.2)`, a share of 0.5 is one width past the middle: the strength is
    // 0.02 / 2 ** 2.5 ≈ 0.0035 and the field about [0, 0.0106, -0.0035].
    const distance = (share - middle) / width;
    const strength = gauss / (1 + distance * distance) ** 2.5;
    return [strength * (1 - distance), strength * (1 + 2 * distance), -strength];
  };

/**
 * The same angles as in `mounting`: change both together, since one row combines them.
 */
const withOffset = { rotYZ: 7, rotXZ: -5 };
const mounting = multiply(rotation('y', -5), rotation('x', 7));
/**
 * Matches only if the filter in the test leaves no message.
 */
const good = /^$/;
const oneRound = /^The instrument made fewer than two full rotations/;
const changed = /The magnetic field changed during the rotation/;

const turns: [string, TurnOptions, Partial<CalibrationConfig>, RegExp][] = [
  ['two clean rounds', { attitude: rounds(2) }, {}, good],
  ['a clean round', { attitude: rounds(1) }, {}, oneRound],
  ['a clean turn by hand', { attitude: byHand }, {}, good],
  ['a clean turn every way', { attitude: turnEveryWay }, {}, good],
  ["a mounted instrument that records the instrument's tilt", { attitude: rounds(2) }, withOffset, good],
  [
    "a mounted instrument that records the vehicle's tilt",
    { attitude: rounds(2), mounting },
    withOffset,
    good,
  ],
  ['a ship passing during two rounds', { attitude: rounds(2), passing: ship(0.02, 0.3, 0.2) }, {}, changed],
  ['a ship passing slowly', { attitude: rounds(3), passing: ship(0.03, 0.6, 1) }, {}, changed],
  ['a ship passing during one round', { attitude: rounds(1), passing: ship(0.015, 0.5, 0.5) }, {}, oneRound],
  ['a ship passing a turn by hand', { attitude: byHand, passing: ship(0.03, 0.5, 0.3) }, {}, changed],
  [
    'X stuck during a part of the turn',
    { attitude: rounds(2), stuck: { axis: 0, from: 0.4, to: 0.5 } },
    {},
    /X axis did not change/,
  ],
  [
    'Y stuck until the end',
    { attitude: rounds(1), stuck: { axis: 1, from: 0.6, to: 1 } },
    {},
    /Y axis did not change/,
  ],
  ['Z dead', { attitude: byHand, stuck: { axis: 2, from: -1, to: 1 } }, {}, /Z axis did not change/],
  [
    'Z dead in a level turn',
    { attitude: rounds(2), stuck: { axis: 2, from: -1, to: 1 } },
    {},
    /Z axis did not change/,
  ],
  ['half a round', { attitude: rounds(0.5) }, {}, /cover only .* of the horizon/],
  ['a fifth of a round', { attitude: rounds(0.2) }, {}, /Not enough data to run estimation/],
];

/** The compass is already calibrated well, so a new calibration can only make it worse. */
test.each(turns)('does not make a compass worse without a warning: %s', (_what, turn, config, expected) => {
  // Mode 1 fits the soft iron too, mode 0 keeps the configured one.
  for (const calibrationMode of [0, 1]) {
    for (let seed = 1; seed <= 3; seed++) {
      const random = randomNumbers(seed);
      const upTo = (limit: number) => limit * (2 * random() - 1);
      const hardIron: Triple = [upTo(0.15), upTo(0.15), upTo(0.1)];
      // The hard iron in use is exact, but its soft iron ignores the slight distortion, so the
      // error in use needn't be zero.
      const used: Iron = { hardIron, softIron: identityMatrix() };
      const options = { ...turn, hardIron, softIron: slightSoftIron(upTo), used, noise: 0.001, count: 4500 };
      const result = estimateIron(
        recordTurn(options, seed),
        configured({ ...config, calibrationMode, hiInit: hardIron, hiFile: hardIron }),
      );
      // Messages with these words are tolerated in every row; left in, they would make `good`
      // fail.
      const reasons = result.info
        .filter((text) => !text.includes('used level') && !text.includes('smaller'))
        .join(' ');
      expect(reasons).toMatch(expected);
      expect(reasons).not.toContain('AHRS');
      // Compares by identity: a row with its own `/^$/` instead of `good` would skip the checks
      // below.
      if (expected !== good || !result.hi) continue;
      expect(summarizeCalibrationStatus(result.status).canSave).toBe(true);
      const now = headingErrorInUse(options, { hardIron: result.hi, softIron: result.si! });
      expect(now - headingErrorInUse(options, used)).toBeLessThan(0.5);
    }
  }
});

/**
 * The matrix is symmetric and its trace stays 3: with xx = 0.003 and yy = 0.002, the last diagonal
 * entry is 0.995.
 */
function slightSoftIron(upTo: (limit: number) => number): Matrix3 {
  const [xx, yy, xy, xz, yz] = Array.from({ length: 5 }, () => upTo(0.003));
  return [
    [1 + xx, xy, xz],
    [xy, 1 + yy, yz],
    [xz, yz, 1 - xx - yy],
  ];
}
