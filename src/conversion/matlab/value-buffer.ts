import type { MatType, NumberArray } from './mat-types';
import type { ValueFacts } from './value-facts';

const blockLength = 2048;

/** Collects numbers in blocks, each in the smallest type that stores its numbers exactly. */
export class ValueBuffer {
  readonly #facts: ValueFacts;
  readonly #open = new Float64Array(blockLength);
  #filled = 0;
  #blocks: NumberArray[] = [];

  /** @param facts collects the properties of the values */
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

  /** Passes the values of the last, incomplete block to the facts. No values can be added after this. */
  finish(): void {
    this.#facts.add(this.#open.subarray(0, this.#filled));
  }

  /** Returns all values and removes them from the buffer. */
  take(type: MatType): NumberArray {
    const values = type.create(this.length);
    this.#blocks.forEach((block, index) => values.set(block, index * blockLength));
    values.set(this.#open.subarray(0, this.#filled), values.length - this.#filled);
    this.#blocks = [];
    this.#filled = 0;
    return values;
  }
}
