import type { EventSource } from './types';

type Listener = (event: never) => void;

/**
 * Events that are delivered inside the call that raises them, to the listeners in the order they came. A listener that
 * fails is reported as an unhandled error; the others still run.
 */
export class Emitter<Events> implements EventSource<Events> {
  readonly #listeners = new Map<keyof Events, Listener[]>();
  readonly #turns = new Map<keyof Events, number>();

  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): () => void {
    // The list is replaced, never changed, so that a delivery under way goes on undisturbed.
    this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), listener]);
    let isListening = true;
    return () => {
      if (!isListening) return;
      isListening = false;
      const listeners = [...(this.#listeners.get(name) ?? [])];
      listeners.splice(listeners.indexOf(listener), 1);
      this.#listeners.set(name, listeners);
    };
  }

  emit<Name extends keyof Events>(name: Name, event: Events[Name]): void {
    for (const listener of this.#listeners.get(name) ?? []) deliver(listener, event);
  }

  /**
   * For events that tell a new state: when a listener changes the state again, that newer event reaches everybody, and
   * the rest of the older one is dropped. So the last event that anybody gets is the true one.
   */
  emitState<Name extends keyof Events>(name: Name, event: Events[Name]): void {
    const turn = (this.#turns.get(name) ?? 0) + 1;
    this.#turns.set(name, turn);
    for (const listener of this.#listeners.get(name) ?? []) {
      if (this.#turns.get(name) !== turn) return;
      deliver(listener, event);
    }
  }

  removeAll(): void {
    this.#listeners.clear();
  }
}

function deliver(listener: Listener, event: unknown): void {
  try {
    listener(event as never);
  } catch (error) {
    queueMicrotask(() => {
      throw error;
    });
  }
}
