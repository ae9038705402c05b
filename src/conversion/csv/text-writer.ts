import { allDecimals, decimalPoint, putDigits, putNumber } from './digits';

const encoder = new TextEncoder();

/** No number or date is longer than this. */
const maxNumberLength = 40;

/**
 * Collects text as UTF-8. Digits are written directly as bytes, because creating a string for each number and each
 * line takes three times as long.
 */
export class TextWriter {
  length = 0;
  #bytes = new Uint8Array(2 ** 16);
  /** The minute of the last date. Dates are in order, so most have the same minute as the date before. */
  #minute = NaN;
  #minuteText = encoder.encode('');

  /** The collected bytes. They are valid until the next `clear`. */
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
   * Writes a whole number without decimals, nothing for a number that is not finite, and any other number like
   * `toFixed`.
   */
  number(value: number, decimals: number): void {
    this.#makeRoom(maxNumberLength);
    this.#putNumber(value, decimals);
  }

  /** Writes the first number of every row, then the second of every row, and so on, each after a delimiter. */
  numbers(rows: readonly (readonly number[])[], count: number, decimals: number, delimiter: number): void {
    for (let index = 0; index < count; index++) {
      this.#makeRoom(rows.length * (1 + maxNumberLength));
      for (let row = 0; row < rows.length; row++) {
        this.#bytes[this.length++] = delimiter;
        this.#putNumber(rows[row][index], decimals);
      }
    }
  }

  /** Writes milliseconds since 1970 as ISO 8601, with or without the "Z" at the end. */
  date(milliseconds: number, withZ: boolean): void {
    const minute = Math.floor(milliseconds / 60_000);
    if (minute !== this.#minute) {
      this.#minuteText = encoder.encode(new Date(milliseconds).toISOString().slice(0, -7));
      this.#minute = minute;
    }
    this.#makeRoom(maxNumberLength);
    this.#bytes.set(this.#minuteText, this.length);
    this.length += this.#minuteText.length;
    const rest = milliseconds - minute * 60_000;
    const seconds = (rest / 1000) | 0;
    const pointAt = putDigits(this.#bytes, this.length, seconds, 2);
    this.#bytes[pointAt] = decimalPoint;
    this.length = putDigits(this.#bytes, pointAt + 1, rest - seconds * 1000, 3);
    if (withZ) this.#bytes[this.length++] = 0x5a;
  }

  #putNumber(value: number, decimals: number): void {
    const end = putNumber(this.#bytes, this.length, value, decimals);
    if (end > this.length) this.length = end;
    else if (Number.isFinite(value)) this.#putAnyNumber(value, decimals);
  }

  #putAnyNumber(value: number, decimals: number): void {
    const isShort = decimals === allDecimals || Number.isInteger(value);
    this.#ascii(isShort ? String(value) : value.toFixed(decimals));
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
