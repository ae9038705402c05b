import { multiply, type Matrix } from './matrix';

/** Degrees. */
export interface Attitude {
  readonly heading: number;
  readonly pitch: number;
  readonly roll: number;
}

/** Returns the matrix that converts velocities along the instrument's axes to East, North and Up. */
export function rotationMatrix({ heading, pitch, roll }: Attitude, beams: number, isDown: boolean): Matrix {
  // Exact values for heading 0, because the calculated cosine of 90 degrees is not exactly 0.
  const [cosH, sinH] = heading === 0 ? [0, -1] : cosAndSin(heading - 90);
  const [cosP, sinP] = cosAndSin(pitch);
  const [cosR, sinR] = cosAndSin(roll);
  const whole = multiply(
    [
      [cosH, sinH, 0],
      [-sinH, cosH, 0],
      [0, 0, 1],
    ],
    [
      [cosP, -sinP * sinR, -cosR * sinP],
      [0, cosR, -sinR],
      [sinP, sinR * cosP, cosP * cosR],
    ],
  );
  const form = beams === 2 ? withoutUp(whole) : beams === 4 ? withTwoUps(whole) : whole;
  return isDown ? form.map(([first, ...others]) => [first, ...others.map((value) => -value)]) : form;
}

function cosAndSin(degrees: number): [number, number] {
  const angle = (degrees * Math.PI) / 180;
  return [Math.cos(angle), Math.sin(angle)];
}

function withoutUp([east, north]: Matrix): Matrix {
  return [east.slice(0, 2), north.slice(0, 2)];
}

/** Four beams measure the vertical velocity twice. Each of the two contributes half as much to East and North. */
function withTwoUps([[r11, r12, r13], [r21, r22, r23], [r31, r32, r33]]: Matrix): Matrix {
  return [
    [r11, r12, r13 / 2, r13 / 2],
    [r21, r22, r23 / 2, r23 / 2],
    [r31, r32, r33, 0],
    [r31, r32, 0, r33],
  ];
}
