/** Queues events, in their order, while the receiver is paused. */
export class EventGate {
  readonly #held: (() => void)[] = [];
  #isShut = false;

  get isOpen(): boolean {
    // While held events are being released, a new one must queue behind them to keep the order.
    return !this.#isShut && this.#held.length === 0;
  }

  pass(event: () => void): void {
    if (this.isOpen) event();
    else this.#held.push(event);
  }

  shut(): void {
    this.#isShut = true;
  }

  open(): void {
    this.#isShut = false;
    // An event may shut the gate again; the rest then stay held.
    while (!this.#isShut && this.#held.length > 0) this.#held.shift()!();
  }

  clear(): void {
    this.#held.length = 0;
  }
}
