import type { MatType, NumberArray } from './mat-types';
import type { ValueFacts } from './value-facts';

const blockLength = 2048;

/** Collects numbers, each block of them in the smallest type that holds it. */
export class ValueBuffer {
  readonly #facts: ValueFacts;
  readonly #open = new Float64Array(blockLength);
  #filled = 0;
  #blocks: NumberArray[] = [];

  /** @param facts learn of the values */
  constructor(facts: ValueFacts) {
    this.#facts = facts;
  }

  get length(): number {
    return this.#blocks.length * blockLength + this.#filled;
  }

  push(value: number): void {
    this.#open[this.#filled++] = value;
    if (this.#filled < blockLength) return;
    const block = this.#facts.add(this.#open).create(blockLength);
    block.set(this.#open);
    this.#blocks.push(block);
    this.#filled = 0;
  }

  /** Tells of the values that have not yet filled a block. No more may come. */
  finish(): void {
    this.#facts.add(this.#open.subarray(0, this.#filled));
  }

  /** Gives all values away. */
  take(type: MatType): NumberArray {
    const values = type.create(this.length);
    this.#blocks.forEach((block, index) => values.set(block, index * blockLength));
    values.set(this.#open.subarray(0, this.#filled), values.length - this.#filled);
    this.#blocks = [];
    this.#filled = 0;
    return values;
  }
}
