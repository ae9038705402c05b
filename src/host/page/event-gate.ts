/** Holds events back, in their order, while their receiver has no room for them. */
export class EventGate {
  readonly #held: (() => void)[] = [];
  #isShut = false;

  pass(event: () => void): void {
    if (this.#isShut || this.#held.length > 0) this.#held.push(event);
    else event();
  }

  shut(): void {
    this.#isShut = true;
  }

  open(): void {
    this.#isShut = false;
    while (!this.#isShut && this.#held.length > 0) this.#held.shift()!();
  }

  clear(): void {
    this.#held.length = 0;
  }
}
