import { customRef, type Ref } from 'vue';

/**
 * A reactive number that changes with every record. Reading it returns the current value, but
 * observers only run after `notify`, so that thousands of records a second don't cause as many redraws.
 */
export class BatchedCounter {
  readonly ref: Readonly<Ref<number>>;
  readonly #read: () => number;
  #told = 0;
  #trigger = () => {};

  constructor(read: () => number) {
    this.#read = read;
    this.ref = customRef((track, trigger) => {
      this.#trigger = trigger;
      return {
        get() {
          track();
          return read();
        },
        set() {},
      };
    });
  }

  notify(): void {
    const value = this.#read();
    if (value === this.#told) return;
    this.#told = value;
    this.#trigger();
  }
}
