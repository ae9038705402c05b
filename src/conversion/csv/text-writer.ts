const encoder = new TextEncoder();

/** More than any number or date takes. */
const longestNumber = 40;
const largestInt = 2 ** 31 - 1;
const mostDecimals = 9;

/** In place of a number of decimals: as many as the number has. */
export const allDecimals = mostDecimals + 1;

/** Nothing can be compared with NaN, so that `allDecimals` never takes the short way. */
const powersOfTen = [...Array.from({ length: allDecimals }, (_, exponent) => 10 ** exponent), NaN];

const zero = 0x30;
const minus = 0x2d;
const point = 0x2e;

/**
 * Collects text as UTF-8. Digits go straight into the bytes, since making a text of each number and of each line
 * takes three times as long.
 */
export class TextWriter {
  length = 0;
  #bytes = new Uint8Array(2 ** 16);
  /** Dates come in order, so that most have the minute of the one before. */
  #minute = NaN;
  #minuteText = encoder.encode('');

  /** What was written. It is valid until the next `clear`. */
  get written(): Uint8Array<ArrayBuffer> {
    return this.#bytes.subarray(0, this.length);
  }

  clear(): void {
    this.length = 0;
  }

  text(text: string): void {
    this.#makeRoom(3 * text.length);
    this.length += encoder.encodeInto(text, this.#bytes.subarray(this.length)).written;
  }

  /** One byte, such as a delimiter. */
  byte(code: number): void {
    this.#makeRoom(1);
    this.#bytes[this.length++] = code;
  }

  /**
   * Whole numbers have no decimals, and what is not finite is left out. All others have the text that `toFixed` gives.
   * It alone knows how to round a number that lies halfway or close to it.
   */
  number(value: number, decimals: number): void {
    this.#makeRoom(longestNumber);
    const whole = value | 0;
    if (whole === value) return this.#whole(whole);
    const scaled = Math.abs(value) * powersOfTen[decimals];
    const below = scaled | 0;
    const rest = scaled - below;
    // From here on only small whole numbers are handed on, which is much faster.
    if (scaled < largestInt && Math.abs(rest - 0.5) > 1e-6) {
      this.#digits(rest > 0.5 ? below + 1 : below, decimals, value < 0);
    } else this.#anyNumber(value, decimals);
  }

  /** Each with a delimiter before it: the first of all rows, then the second of all rows, and so on. */
  numbers(rows: readonly (readonly number[])[], count: number, decimals: number, delimiter: number): void {
    for (let index = 0; index < count; index++) {
      for (let row = 0; row < rows.length; row++) {
        this.byte(delimiter);
        this.number(rows[row][index], decimals);
      }
    }
  }

  /** Milliseconds since 1970 as ISO 8601, without the "Z" where it is not wanted. */
  date(milliseconds: number, withZ: boolean): void {
    const minute = Math.floor(milliseconds / 60_000);
    if (minute !== this.#minute) {
      this.#minuteText = encoder.encode(new Date(milliseconds).toISOString().slice(0, -7));
      this.#minute = minute;
    }
    this.#makeRoom(longestNumber);
    this.#bytes.set(this.#minuteText, this.length);
    this.length += this.#minuteText.length;
    const rest = milliseconds - minute * 60_000;
    const seconds = (rest / 1000) | 0;
    const pointAt = putDigits(this.#bytes, this.length, seconds, 2);
    this.#bytes[pointAt] = point;
    this.length = putDigits(this.#bytes, pointAt + 1, rest - seconds * 1000, 3);
    if (withZ) this.#bytes[this.length++] = 0x5a;
  }

  #anyNumber(value: number, decimals: number): void {
    if (!Number.isFinite(value)) return;
    const isShort = decimals === allDecimals || Number.isInteger(value);
    this.#ascii(isShort ? String(value) : value.toFixed(decimals));
  }

  /** A number without its decimal point. */
  #digits(digits: number, decimals: number, isNegative: boolean): void {
    const bytes = this.#bytes;
    const power = powersOfTen[decimals];
    const whole = (digits / power) | 0;
    let at = this.length;
    if (isNegative) bytes[at++] = minus;
    at = putWhole(bytes, at, whole);
    if (decimals > 0) {
      bytes[at++] = point;
      at = putDigits(bytes, at, digits - whole * power, decimals);
    }
    this.length = at;
  }

  #whole(value: number): void {
    if (value < -largestInt) return this.#ascii(String(value));
    if (value < 0) this.#bytes[this.length++] = minus;
    this.length = putWhole(this.#bytes, this.length, Math.abs(value));
  }

  #ascii(text: string): void {
    for (let index = 0; index < text.length; index++) this.#bytes[this.length++] = text.charCodeAt(index);
  }

  #makeRoom(count: number): void {
    const needed = this.length + count;
    if (needed <= this.#bytes.length) return;
    const larger = new Uint8Array(Math.max(needed, 2 * this.#bytes.length));
    larger.set(this.written);
    this.#bytes = larger;
  }
}

// These give the place behind the last digit.

function putWhole(bytes: Uint8Array, at: number, value: number): number {
  let count = 1;
  for (let rest = (value / 10) | 0; rest > 0; rest = (rest / 10) | 0) count++;
  return putDigits(bytes, at, value, count);
}

function putDigits(bytes: Uint8Array, at: number, value: number, count: number): number {
  let rest = value | 0;
  for (let place = at + count - 1; place >= at; place--) {
    const tenth = (rest / 10) | 0;
    bytes[place] = zero + rest - tenth * 10;
    rest = tenth;
  }
  return at + count;
}
