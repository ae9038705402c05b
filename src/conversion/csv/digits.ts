// Writes numbers as ASCII digits. Each function returns the index after the last digit.

const maxInt32 = 2 ** 31 - 1;
const maxDecimals = 9;

/** Used instead of a number of decimals: writes as many decimals as the number has. */
export const allDecimals = maxDecimals + 1;

/**
 * The last element, for `allDecimals`, is NaN. Comparisons with NaN are always false, so `putNumber` writes only whole
 * numbers then.
 */
const powersOfTen = [...Array.from({ length: allDecimals }, (_, exponent) => 10 ** exponent), NaN];

const zero = 0x30;
const minus = 0x2d;
export const decimalPoint = 0x2e;

/**
 * Writes a number like `toFixed`, but whole numbers without decimals. Returns `start` if the number is large, not
 * finite, or so close to halfway between two results that only `toFixed` rounds it correctly.
 */
export function putNumber(bytes: Uint8Array, start: number, value: number, decimals: number): number {
  const power = powersOfTen[decimals];
  const size = Math.abs(value);
  const whole = size | 0;
  const scaled = size * power;
  const rounded = (scaled + 0.5) | 0;
  // This avoids a branch on the sign: the processor can't predict it, and a wrong prediction takes as long as the
  // digits.
  bytes[start] = minus;
  const at = start + Number(value < 0);
  if (whole === size) return putWhole(bytes, at, whole);
  if (!(scaled < maxInt32 && Math.abs(scaled - rounded) < 0.5 - 1e-6)) return start;
  const fraction = rounded - whole * power;
  const isNextWhole = fraction === power;
  const pointAt = putWhole(bytes, at, isNextWhole ? whole + 1 : whole);
  if (decimals === 0) return pointAt;
  bytes[pointAt] = decimalPoint;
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
