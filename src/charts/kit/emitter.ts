import type { EventSource } from './types';

type Listener = (event: never) => void;

/**
 * Delivers events before `emit` returns, to the listeners in the order in which they were added. The error of a listener
 * is thrown later as an unhandled error, so that the other listeners still run.
 */
export class Emitter<Events> implements EventSource<Events> {
  readonly #listeners = new Map<keyof Events, Listener[]>();
  readonly #versions = new Map<keyof Events, number>();

  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): () => void {
    // The list is replaced instead of changed, so that an event that is being delivered is not disturbed.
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
   * Emits an event that contains a new state. If a listener changes the state again, the newer event is delivered to all
   * listeners and the older one to no further listener. So the last event that a listener receives is always correct.
   */
  emitState<Name extends keyof Events>(name: Name, event: Events[Name]): void {
    const version = (this.#versions.get(name) ?? 0) + 1;
    this.#versions.set(name, version);
    for (const listener of this.#listeners.get(name) ?? []) {
      if (this.#versions.get(name) !== version) return;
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
