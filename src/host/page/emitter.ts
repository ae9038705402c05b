/**
 * Keeps a set of listeners for each event name and calls them synchronously in the order they were
 * added, so a function added twice for one event runs once.
 */
type Listener<Values extends unknown[]> = (...values: Values) => void;

/** An event emitter with `on` and `off`, as in Node. */
export class Emitter<Events extends Record<keyof Events, unknown[]>> {
  readonly #listeners = new Map<keyof Events, Set<Listener<never>>>();

  /**
   * An arrow function keeps `this` when the method is handed out alone, as in `on: events.on`.
   */
  readonly on = <Name extends keyof Events>(event: Name, listener: Listener<Events[Name]>): void => {
    if (!this.#listeners.has(event)) this.#listeners.set(event, new Set());
    this.#listeners.get(event)!.add(listener);
  };

  readonly off = <Name extends keyof Events>(event: Name, listener: Listener<Events[Name]>): void => {
    this.#listeners.get(event)?.delete(listener);
  };

  emit<Name extends keyof Events>(event: Name, ...values: Events[Name]): void {
    for (const listener of this.#listeners.get(event) ?? []) {
      (listener as unknown as Listener<Events[Name]>)(...values);
    }
  }
}
