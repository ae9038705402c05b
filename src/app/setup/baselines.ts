import { ref } from 'vue';
import { setupCommandRoutes, type SaveCategory, type SetupCommandKey } from './setup-commands';

export type Payload = Readonly<Record<string, unknown>>;

/** Which commands differ from what the instrument last reported, accepted and saved. */
export function createBaselines() {
  const baselines = ref(new Map<SetupCommandKey, string>());
  /** Changed whatever their payload says. */
  const marked = ref(new Set<SetupCommandKey>());
  /** Accepted, but lost at the next power-off. */
  const unsaved = ref(new Set<SetupCommandKey>());

  function setBaseline(key: SetupCommandKey, payload: Payload): void {
    baselines.value.set(key, JSON.stringify(payload));
    marked.value.delete(key);
  }

  return {
    baselines,
    setBaseline,
    /** After the command was accepted. */
    acknowledgeCommand: setBaseline,

    /** A command that the instrument never reported has no baseline, and is not changed by itself. */
    isCommandChanged(key: SetupCommandKey, payload: Payload): boolean {
      if (marked.value.has(key) || unsaved.value.has(key)) return true;
      const baseline = baselines.value.get(key);
      return baseline !== undefined && baseline !== JSON.stringify(payload);
    },

    markCommandChanged: (key: SetupCommandKey) => void marked.value.add(key),

    patchCommandBaseline(key: SetupCommandKey, changes: Payload): void {
      const baseline: unknown = JSON.parse(baselines.value.get(key) ?? 'null');
      if (typeof baseline !== 'object' || baseline === null || Array.isArray(baseline)) return;
      baselines.value.set(key, JSON.stringify({ ...baseline, ...changes }));
    },

    /** It counts as changed, over every new fill, until its category is saved. */
    markUnsaved(key: SetupCommandKey): void {
      if ('saveCategory' in setupCommandRoutes[key]) unsaved.value.add(key);
    },

    markSaved(categories: readonly SaveCategory[]): void {
      for (const key of unsaved.value) {
        const { saveCategory } = setupCommandRoutes[key] as { saveCategory?: SaveCategory };
        if (saveCategory && categories.includes(saveCategory)) unsaved.value.delete(key);
      }
    },

    /** The instrument no longer reports the command's settings. */
    dropBaseline: (key: SetupCommandKey) => void baselines.value.delete(key),

    clearBaselines(): void {
      baselines.value.clear();
      marked.value.clear();
    },

    clearUnsaved: () => unsaved.value.clear(),
  };
}
