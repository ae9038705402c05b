import { customRef, type Ref } from 'vue';

/**
 * An observable number that changes with every record. Whoever reads it gets the present value;
 * observers are told only by `notify`, so that thousands of records a second don't redraw anything.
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
