import type { MatArray } from './mat-file';
import type { MatType } from './mat-types';
import { ValueBuffer } from './value-buffer';
import { ValueFacts } from './value-facts';

/** One field of a struct: an array to which each record adds exactly one column. */
export class Series {
  columns = 0;
  /** If undefined, the smallest type that keeps the values. */
  type: MatType | undefined;
  readonly #facts = new ValueFacts();
  readonly #real = new ValueBuffer(this.#facts);
  readonly #imaginary: ValueBuffer | undefined;

  constructor(
    readonly name: string,
    /** Number of values that each record adds. */
    readonly rows: number,
    isComplex = false,
  ) {
    this.#imaginary = isComplex ? new ValueBuffer(this.#facts) : undefined;
  }

  add(value: unknown): void {
    this.#real.push(numberOf(value));
    this.columns++;
  }

  /** Cuts the list to the number of rows, or fills the missing values with 0. */
  addList(values: ArrayLike<unknown>): void {
    const count = Math.min(values.length, this.rows);
    for (let row = 0; row < count; row++) this.#real.push(numberOf(values[row]));
    for (let row = count; row < this.rows; row++) this.#real.push(0);
    this.columns++;
  }

  addComplex(pairs: readonly (readonly [real: number, imaginary: number])[]): void {
    for (let row = 0; row < this.rows; row++) {
      const [real, imaginary] = pairs[row] ?? [0, 0];
      this.#real.push(real);
      this.#imaginary!.push(imaginary);
    }
    this.columns++;
  }

  /** Fills the columns of records without a value with NaN. */
  fillUpTo(columns: number): void {
    for (; this.columns < columns; this.columns++) {
      for (let row = 0; row < this.rows; row++) {
        this.#real.push(NaN);
        this.#imaginary?.push(NaN);
      }
    }
  }

  /** No values can be added after this. */
  finish(): MatArray {
    const buffers = this.#imaginary ? [this.#real, this.#imaginary] : [this.#real];
    for (const buffer of buffers) buffer.finish();
    const type = this.type ?? this.#facts.type;
    const parts = buffers.map((buffer) => () => buffer.take(type));
    return { type, rows: this.rows, columns: this.columns, parts };
  }
}

function numberOf(value: unknown): number {
  if (typeof value === 'number') return value;
  return typeof value === 'boolean' ? Number(value) : NaN;
}
