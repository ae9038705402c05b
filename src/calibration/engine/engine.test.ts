/*
 * Runs the calibration engine through its four functions on artificial recordings, and compares
 * the result with the iron that was put into them. A test usually makes a recording with
 * recordTurn, passes it to calibrate with the settings that differ from the usual ones, and looks
 * at the iron, the flags and the texts that come back. The cases range from recordings without
 * noise, where the iron must be found almost exactly, to noise, swaying, tilted mounting and input
 * that allows no result.
 */
import { expect, test } from 'vitest';
import { calibrationStatusTexts } from '../status';
import {
  configured,
  headingErrorInUse,
  levelTurn,
  recordTurn,
  rotation,
  turnEveryWay,
  type TurnOptions,
} from '../turn.test-support';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Matrix3, Triple } from '../types';
import { createCalibrationEngine } from './engine';

/**
 * The vertical value is not zero, so a level turn can return this iron only if hiInit already
 * contains 0.062.
 */
const hardIron: Triple = [0.21, -0.134, 0.062];
const levelIron: Triple = [0.21, -0.134, 0];
/** Its determinant is 1, like that of the engine's result. */
const softIron: Matrix3 = [
  [1.05, 0.03, 0],
  [0.03, 0.96, 0],
  [0, 0, 1 / (1.05 * 0.96 - 0.03 * 0.03)],
];

/** The instrument sways just enough for the vertical values to be estimated: the smallest tilt that counts as 3D. */
const atLimitOf3D = (share: number) => ({
  roll: 13.2 * Math.sin(200 * share),
  pitch: 13.2 * Math.cos(200 * share),
  heading: 1080 * share,
});
/**
 * Roll stays within 4° of level and pitch between 2° and 8°, which the engine still treats as a
 * level turn.
 */
const waves = (share: number) => ({
  roll: 4 * Math.sin(300 * share),
  pitch: 5 + 3 * Math.cos(217 * share),
  heading: 720 * share,
});

/**
 * JSON.stringify would write a typed array as an object with the indexes as names, so it is spread
 * into a plain list first.
 */
function listed(columns: CalibrationInData): string {
  return JSON.stringify(columns, (_key, value) =>
    ArrayBuffer.isView(value) ? [...(value as never)] : value,
  );
}

/**
 * The run needs both inputs, so each step is checked at once and a refusal shows where it
 * happened.
 */
async function calibrate(inData: CalibrationInData, changes: Partial<CalibrationConfig> = {}) {
  const engine = await createCalibrationEngine();
  expect(engine._setCalibrationInData(listed(inData))).toBe(true);
  expect(engine._setCalibrationConfigData(JSON.stringify(configured(changes)))).toBe(true);
  expect(engine._runBatchCalibration()).toBe(true);
  const [result] = JSON.parse(engine._getCalibrationOutData()) as CalibrationOutData[];
  // Turns the status list into the numbers of the flags that are set: a list with 1 only at index
  // 5 becomes [5].
  return { ...result, flags: result.status.flatMap((flag, at) => (flag ? [at] : [])) };
}

/**
 * Greatest absolute difference between two lists. If nothing was found it is NaN, which is not
 * less than any limit, so the test fails.
 */
const farthest = (found: readonly number[] | undefined, real: readonly number[]) =>
  found ? Math.max(...found.map((value, at) => Math.abs(value - real[at]))) : NaN;

// A level turn cannot determine the vertical terms, so the level cases with vertical iron put the
// true ones into hiInit or siInit. Flag 5 marks a result for level operation only; a turn every
// way sets no flag.
test.each<[string, TurnOptions, Partial<CalibrationConfig>, number[]]>([
  ['a level turn', { hardIron: levelIron }, {}, [5]],
  [
    'a level turn with trim',
    { hardIron: levelIron, attitude: (share) => ({ roll: -3, pitch: 5, heading: 720 * share }) },
    {},
    [5],
  ],
  ['a level turn in waves', { hardIron, attitude: waves }, { hiInit: [0, 0, hardIron[2]] }, [5]],
  [
    'a level turn, with soft iron',
    { hardIron: levelIron, softIron },
    { calibrationMode: 1, siInit: [[1, 0, 0], [0, 1, 0], softIron[2]] },
    [5],
  ],
  ['a turn every way', { hardIron, attitude: turnEveryWay }, {}, []],
  [
    'a turn every way, with soft iron',
    { hardIron, softIron, attitude: turnEveryWay },
    { calibrationMode: 1 },
    [],
  ],
])('finds the iron exactly in %s without noise', async (_what, turn, config, flags) => {
  const result = await calibrate(recordTurn(turn), config);
  expect(farthest(result.hi, turn.hardIron!)).toBeLessThan(1e-6);
  if (turn.softIron) expect(farthest(result.si!.flat(), softIron.flat())).toBeLessThan(1e-6);
  expect(result.stdDegError).toBeLessThan(1e-4);
  expect(result.flags).toEqual(flags);
  expect(result.info).toHaveLength(flags.length);
});

// The last case has a wider limit in spite of its 20,000 samples, because so little tilt
// determines the vertical value less well.
test.each<[string, TurnOptions, number]>([
  ['a level turn', { hardIron: levelIron }, 0.0002],
  ['a turn every way', { hardIron, attitude: turnEveryWay }, 0.0002],
  ['the least tilt that counts as 3D', { hardIron, attitude: atLimitOf3D, count: 20_000 }, 0.001],
])('finds the hard iron in %s in spite of noise', async (_what, turn, limit) => {
  // Several seeds, so that one favorable pattern of noise is not enough to pass.
  for (let seed = 1; seed <= 8; seed++) {
    const result = await calibrate(recordTurn({ ...turn, noise: 0.001 }, seed));
    expect(farthest(result.hi, turn.hardIron!)).toBeLessThan(limit);
    // In this table, the cases with an attitude tilt enough for 3D, and the one without is
    // estimated as level.
    expect(result.estLevel).toBe(turn.attitude ? 0 : 1);
  }
});

test('noise does not distort the soft iron of a turn with little tilt', async () => {
  const turn = { hardIron, softIron, attitude: atLimitOf3D, noise: 0.002, count: 4500 };
  const { hi, si } = await calibrate(recordTurn(turn), { calibrationMode: 1 });
  expect(headingErrorInUse(turn, { hardIron: hi!, softIron: si! })).toBeLessThan(2);
});

test.each([
  ['noise', 0.004, {}],
  ['soft iron that is not corrected', 0.0005, { softIron }],
])('estimates the typical heading error caused by %s', async (_what, noise, iron) => {
  const turn = recordTurn({ hardIron: levelIron, noise, ...iron });
  const { hi, si, stdDegError } = await calibrate(turn);
  let squares = 0;
  for (let at = 0; at < turn.magX.length; at++) {
    // Only the hard iron is removed, because the soft iron stays at siInit here, as the next check
    // confirms.
    const [x, y] = [turn.magX[at] - hi![0], turn.magY[at] - hi![1]];
    expect(si).toEqual(configured().siInit);
    // On a level instrument, north is (cos, -sin) of the heading in the axes forward and right, so
    // y is negated: at 90° the field points to -y, and atan2(0.2, 0) gives 90°.
    const heading = (Math.atan2(-y, x) * 180) / Math.PI;
    // Brings the difference between -180° and 180° before it is squared: 1° - 359° = -358° becomes
    // 2°. Adding 540 keeps the remainder from being negative for differences down to -540°.
    squares += (((heading - turn.heading[at] + 540) % 360) - 180) ** 2;
  }
  const real = Math.sqrt(squares / turn.magX.length);
  // The engine derives its estimate from the field's strength, not from the true heading, so 20 %
  // of difference is accepted.
  expect(stdDegError! / real).toBeGreaterThan(0.8);
  expect(stdDegError! / real).toBeLessThan(1.2);
});

test('a level turn does not change the Z values of hard and soft iron', async () => {
  const siInit: Matrix3 = [
    [1.01, 0, 0.02],
    [0, 1, -0.03],
    [0.02, -0.03, 0.98],
  ];
  const turn = recordTurn({ hardIron, softIron, attitude: waves, noise: 0.001 });
  const { hi, si } = await calibrate(turn, { calibrationMode: 1, hiInit: [0, 0, 0.3], siInit });
  // The start value 0.3 is far from the true 0.062, so any estimation of the vertical value would
  // show.
  expect(hi![2]).toBe(0.3);
  expect([...si![2], si![0][2], si![1][2]]).toEqual([...siInit[2], 0.02, -0.03]);
  // A horizontal term must have changed, or an engine that returned siInit untouched would pass
  // too.
  expect(si![0][0]).not.toBe(siInit[0][0]);
});

// The course has 40,000 samples in one direction, the turn 3,000. If every sample had the same
// weight, the course would count about 13 times as much as the turn.
test('hours on a straight course do not outweigh the turn', async () => {
  const course = recordTurn({
    hardIron: levelIron,
    noise: 0.001,
    count: 40_000,
    attitude: () => ({ roll: 0, pitch: 0, heading: 70 }),
  });
  const turn = recordTurn({ hardIron: levelIron, noise: 0.001, count: 3000 });
  const joined = Object.fromEntries(
    Object.entries(turn).map(([name, column]: [string, Float64Array]) => {
      const before = course[name as keyof CalibrationInData] as Float64Array;
      // Both columns of times move by the same 600 seconds, so the attitude records still match
      // their samples.
      const later = name.endsWith('Time') ? column.map((time) => time + 600) : column;
      return [name, new Float64Array([...before, ...later])];
    }),
  ) as unknown as CalibrationInData;
  expect(farthest((await calibrate(joined)).hi, levelIron)).toBeLessThan(0.0003);
});

// rotYZ is 20 in all three cases, so this setting cannot tell the engine which axes roll and pitch
// refer to.
test.each([
  ['instrument', undefined],
  ['vehicle', rotation('x', 20)],
  ['vehicle, with an offset in the other direction', rotation('x', -20)],
])('recognizes from the heading that roll and pitch refer to the %s', async (_what, mounting) => {
  const used = { hardIron: [0.2, -0.13, 0.062] as Triple, softIron: configured().siInit };
  const turn = recordTurn({ hardIron, attitude: waves, mounting, used });
  // The recorded heading depends on the hard iron that was in use, so the engine gets that as
  // hiFile.
  const known = { hiInit: hardIron, hiFile: used.hardIron, rotYZ: 20 };
  const result = await calibrate(turn, known);
  expect(farthest(result.hi, hardIron)).toBeLessThan(1e-6);
  expect(result.flags).toEqual([5]);

  // A heading of zeros gives no clue to the mounting, so the doubt must be reported.
  const silent = await calibrate({ ...turn, heading: new Float64Array(turn.heading.length) }, known);
  expect(silent.flags).toContain(flagNamed('Large error in parameter'));
  expect(silent.info.join()).toContain('depends on how the instrument is mounted');
});

test('removes roll and pitch from the samples of a level turn', async () => {
  const turn = recordTurn({ hardIron, attitude: waves });
  const { magcalX, magcalY, magcalZ } = await calibrate(turn, { hiInit: hardIron });
  // At a pitch of 8°, the vertical field of 0.45 would add up to 0.45 · sin 8° = 0.063 to the
  // horizontal part. After leveling, the shortest and the longest vector are both 0.2.
  const lengths = Array.from(magcalX, (x, at) => Math.hypot(x, magcalY[at]));
  expect(Math.min(...lengths)).toBeCloseTo(0.2, 6);
  expect(Math.max(...lengths)).toBeCloseTo(0.2, 6);
  expect(magcalZ[0]).toBeCloseTo(0.45, 6);
});

const still = () => ({ roll: 0, pitch: 0, heading: 40 });
/**
 * The position of a text is the number of its flag. If no text begins with the name, the result is
 * -1, which no list of flags contains.
 */
const flagNamed = (name: string) => calibrationStatusTexts.findIndex((text) => text.startsWith(name));

// The quarter turn touches 8 of 36 sectors, which is 22 % and below the required 30 %. Near the
// pole, the horizontal field of 0.045 is below the limit of 0.05.
test.each<[string, TurnOptions, string]>([
  ['an instrument that did not move', { attitude: still, noise: 0.001 }, 'hardly changed'],
  [
    'a straight course in waves',
    { attitude: (share) => ({ ...waves(share), heading: 40 }), noise: 0.001 },
    'full rotation',
  ],
  ['a quarter of a turn', { attitude: (share) => levelTurn(share / 10) }, '22 %'],
  ['a turn near the magnetic pole', { horizontal: 0.045 }, 'too weak'],
  ['60 samples', { count: 60 }, 'Not enough data to run estimation'],
  ['no samples', { count: 0 }, 'Not enough data to run estimation'],
])('gives no result for %s, and says why', async (_what, turn, reason) => {
  const result = await calibrate(recordTurn(turn));
  expect(result.flags).toContain(flagNamed('Not enough'));
  expect(result.info.join()).toContain('Not enough data to run estimation');
  expect(result.info.join()).toContain(reason);
  expect(result.info.join()).not.toContain('AHRS');
  expect([result.hi, result.si, result.stdDegError]).toEqual([undefined, undefined, undefined]);
});

// The flags depend on limits: hard iron of 1.1 exceeds 1. In a horizontal field of 0.2, noise of
// 0.015 gives a heading error of about 4°, above the 2° for a large error, and noise of 0.06 gives
// about 17°, above the 10° at which the result is invalid.
test.each<[string, TurnOptions, Partial<CalibrationConfig>, string[]]>([
  ['a part of a turn', { attitude: (share) => levelTurn(share / 3.5) }, {}, ['Poor coverage', 'Result only']],
  [
    '2D where 3D is better',
    { attitude: turnEveryWay },
    { calibrationLevel: 1 },
    ['Not running', 'Result only'],
  ],
  ['3D from a level turn', {}, { calibrationLevel: 0 }, ['Invalid result', 'Not running']],
  [
    'hard iron above the limit of the instrument',
    { hardIron: [1.1, 0, 0] },
    {},
    ['Invalid result', 'Result only'],
  ],
  [
    'much noise',
    { noise: 0.015, count: 2000, attitude: turnEveryWay },
    { calibrationMode: 1 },
    ['Large RMSE'],
  ],
  ['noise that hides the field', { noise: 0.06 }, {}, ['Invalid result']],
  ['settings that are not numbers', {}, { hiInit: [NaN, 0, 0] }, ['Invalid configuration']],
  [
    'a singular matrix',
    {},
    {
      siInit: [
        [1, 0, 0],
        [1, 0, 0],
        [0, 0, 1],
      ],
    },
    ['Invalid configuration'],
  ],
  [
    'a matrix that was never set',
    {},
    {
      siInit: [
        [0, 0, 0],
        [0, 0, 0],
        [0, 0, 0],
      ],
    },
    ['Result only'],
  ],
  [
    'a file that is calibrated',
    { hardIron: levelIron, noise: 0.001 },
    { hiFile: levelIron },
    ['Result only'],
  ],
])('reports what limits a result: %s', async (_what, turn, config, names) => {
  const { flags, info } = await calibrate(recordTurn(turn), config);
  // Other flags may be set as well, so a case names only those it is about.
  expect(flags).toEqual(expect.arrayContaining(names.map(flagNamed)));
  // The advice to make a second rotation has no flag, so it is left out before texts and flags are
  // counted.
  expect(info.filter((text) => !text.includes('fewer than two full rotations'))).toHaveLength(flags.length);
  expect(info.join().includes('AHRS')).toBe(names.includes('Large RMSE'));
});

test('works without attitude, and ignores attitude from another time and samples that are not numbers', async () => {
  const turn = recordTurn({ hardIron: levelIron, noise: 0.0005 });
  // No attitude record falls within the time of the samples, so the engine works as if there were
  // none and sets flag 2.
  const earlier = { ...turn, ahrsTime: Array.from(turn.ahrsTime, (time) => time - 1e4) };
  // Every tenth sample, beginning with the first, is not a number; the others must suffice without
  // an additional flag.
  const gaps = { ...turn, magX: Array.from(turn.magX, (value, at) => (at % 10 ? value : NaN)) };
  for (const [inData, flags] of [
    [earlier, [2, 5]],
    [gaps, [5]],
  ] as const) {
    const result = await calibrate(inData);
    expect(result.flags).toEqual(flags);
    expect(farthest(result.hi, levelIron)).toBeLessThan(0.0002);
  }
});

test('gives no statistics of the earlier calibration if it is not known', async () => {
  const turn = recordTurn({ hardIron: levelIron, noise: 0.001 });
  // JSON.stringify leaves out undefined values, so the engine receives no file calibration at all.
  const result = await calibrate(turn, { hiFile: undefined, siFile: undefined });
  expect(result.flags).toEqual([5]);
  expect([result.stdDegErrorFile, result.stats2DFile, result.stats3DFile]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test('reports lists of unequal length, and refuses text that is not its input', async () => {
  const turn = recordTurn({ count: 200 });
  expect((await calibrate({ ...turn, magX: [1] })).flags).toEqual([10]);
  const engine = await createCalibrationEngine();
  for (const text of ['', 'null', '{"magTime":[]}', '[]']) {
    expect(engine._setCalibrationInData(text)).toBe(false);
    expect(engine._setCalibrationConfigData(text)).toBe(false);
  }
  // Nothing was accepted before, so the run is refused, and the result is an empty list that
  // callers can still parse.
  expect(engine._runBatchCalibration()).toBe(false);
  expect(engine._getCalibrationOutData()).toBe('[]');
});

test('a calibration that is as good as the earlier one is not reported as worse', async () => {
  const attitude = (share: number) => ({
    roll: 120 * Math.sin(17 * share),
    pitch: 50 * Math.sin(29 * share),
    heading: 1500 * share,
  });
  const turn = recordTurn({ hardIron, attitude, noise: 0.001 });
  const { flags, stdDegError, stdDegErrorFile } = await calibrate(turn, { hiFile: hardIron });
  // Makes sure that the new error really is the larger one. Only then do the empty flags show that
  // a tiny difference is tolerated.
  expect(stdDegError).toBeGreaterThan(stdDegErrorFile!);
  expect(flags).toEqual([]);
});
