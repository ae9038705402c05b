import { assignKnownKeys } from '../../core';
import { reactive, toRefs, type Reactive, type ToRefs } from 'vue';

/** Reactive fields that are restored from local storage. */
export class PersistedState<Fields extends object> {
  readonly #key: string;
  readonly #state: Reactive<Fields>;

  constructor(key: string, defaults: Fields) {
    this.#key = key;
    this.#state = reactive(assignKnownKeys({ ...defaults }, this.loadState() ?? {}));
  }

  /** Returns one ref for each field. */
  getState(): ToRefs<Reactive<Fields>> {
    return toRefs(this.#state);
  }

  /** Not used yet. */
  storeState(): void {
    globalThis.localStorage?.setItem(this.#key, JSON.stringify(this.#state));
  }

  loadState(): Partial<Fields> | null {
    const saved = globalThis.localStorage?.getItem(this.#key);
    return saved ? (JSON.parse(saved) as Partial<Fields>) : null;
  }
}
