// Writes numbers digit by digit into bytes. Each function gives the place behind the last digit.

const maxInt32 = 2 ** 31 - 1;
const maxDecimals = 9;

/** In place of a number of decimals: as many as the number has. */
export const allDecimals = maxDecimals + 1;

/** Nothing can be compared with NaN, so that `allDecimals` never takes the short way. */
const powersOfTen = [...Array.from({ length: allDecimals }, (_, exponent) => 10 ** exponent), NaN];

const zero = 0x30;
const minus = 0x2d;
export const point = 0x2e;

/**
 * Puts a number as `toFixed` writes it, a whole one without decimals. It leaves out those that are large, not finite,
 * or so close to the middle of two texts that only `toFixed` knows how to round them.
 */
export function putNumber(bytes: Uint8Array, start: number, value: number, decimals: number): number {
  const power = powersOfTen[decimals];
  const size = Math.abs(value);
  const whole = size | 0;
  const scaled = size * power;
  const rounded = (scaled + 0.5) | 0;
  // Signs come by chance. A choice between two ways, which the processor can't foresee, takes as long as the digits.
  bytes[start] = minus;
  const at = start + Number(value < 0);
  if (whole === size) return putWhole(bytes, at, whole);
  if (!(scaled < maxInt32 && Math.abs(scaled - rounded) < 0.5 - 1e-6)) return start;
  const fraction = rounded - whole * power;
  const isNextWhole = fraction === power;
  const pointAt = putWhole(bytes, at, isNextWhole ? whole + 1 : whole);
  if (decimals === 0) return pointAt;
  bytes[pointAt] = point;
  return putDigits(bytes, pointAt + 1, isNextWhole ? 0 : fraction, decimals);
}

function putWhole(bytes: Uint8Array, at: number, value: number): number {
  if (value < 10) {
    bytes[at] = zero + value;
    return at + 1;
  }
  let count = 2;
  for (let rest = (value / 100) | 0; rest > 0; rest = (rest / 10) | 0) count++;
  return putDigits(bytes, at, value, count);
}

/** The digits of 00 to 99. */
const pairs = Uint8Array.from({ length: 200 }, (_, index) => {
  const pair = index >> 1;
  return zero + (index % 2 === 0 ? Math.floor(pair / 10) : pair % 10);
});

export function putDigits(bytes: Uint8Array, at: number, value: number, count: number): number {
  let rest = value | 0;
  let place = at + count;
  while (place > at + 1) {
    const hundredth = (rest / 100) | 0;
    const pair = 2 * (rest - 100 * hundredth);
    place -= 2;
    bytes[place] = pairs[pair];
    bytes[place + 1] = pairs[pair + 1];
    rest = hundredth;
  }
  if (place > at) bytes[at] = zero + rest;
  return at + count;
}
