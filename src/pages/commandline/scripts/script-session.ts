import { computed, ref, shallowRef } from 'vue';
import type { ConfigScript, ConfigScriptTools, ScriptOutcome } from './config-script-tools';

export type ScriptMode = 'run' | 'download';
type Activity = 'reading' | 'running' | 'saving';

const NO_CONFIGURATION = 'No configuration was returned by the instrument.';

const NOT_SAVED = 'The settings are in use, but not saved';

const scriptFailures: Record<Exclude<ScriptOutcome, 'finished' | 'notSaved'>, string> = {
  brokenOff: 'The script stopped at a failed command. Settings that it had already changed remain changed.',
  notRun: 'The script could not be run on the instrument.',
};

function textOf(error: unknown, fallback: string): string {
  return (error instanceof Error && error.message) || fallback;
}

/** The state of the script dialog, from opening to closing. */
export function createScriptSession(tools: ConfigScriptTools) {
  const mode = ref<ScriptMode>();
  const file = shallowRef<File | null>(null);
  const script = shallowRef<ConfigScript>();
  const errorText = ref('');
  const successText = ref('');
  const isNotSaved = ref(false);
  const activity = ref<Activity>();
  /** The number of the newest read. Older results are ignored: the user has chosen another file, or gone back. */
  let newestRead = 0;

  function clearTexts(): void {
    errorText.value = '';
    successText.value = '';
    isNotSaved.value = false;
  }

  async function read(load: () => Promise<ConfigScript | string>, fallback: string): Promise<void> {
    const ownRead = ++newestRead;
    script.value = undefined;
    clearTexts();
    activity.value = 'reading';
    const result = await load().catch((error: unknown) => textOf(error, fallback));
    if (ownRead !== newestRead) return;
    if (typeof result === 'string') errorText.value = result;
    else script.value = result;
    activity.value = undefined;
  }

  const readConfiguration = () =>
    read(
      async () => (await tools.prepareInstrumentConfig()) ?? NO_CONFIGURATION,
      'Could not read the instrument configuration.',
    );

  /** `chosen` is null if the field was cleared. */
  async function chooseFile(chosen: File | null): Promise<void> {
    file.value = chosen;
    if (!chosen) return clear();
    await read(async () => {
      const loaded = await tools.readScriptFile(chosen);
      return loaded.content === '' ? 'The selected script file is empty.' : loaded;
    }, 'Could not read the script file.');
  }

  function clear(): void {
    newestRead++;
    file.value = null;
    script.value = undefined;
    activity.value = undefined;
    clearTexts();
  }

  async function chooseMode(chosen: ScriptMode): Promise<void> {
    clear();
    mode.value = chosen;
    if (chosen === 'download') await readConfiguration();
  }

  async function work(name: Activity, task: (loaded: ConfigScript) => Promise<void>): Promise<void> {
    if (!script.value || activity.value) return;
    clearTexts();
    activity.value = name;
    try {
      await task(script.value);
    } finally {
      activity.value = undefined;
    }
  }

  const foreignText = computed(() =>
    mode.value === 'run' && script.value ? tools.findForeignSettings(script.value.content) : undefined,
  );

  return {
    mode,
    file,
    script,
    errorText,
    successText,
    /** Asks the user to delete the settings of a different instrument. */
    foreignText,
    notSavedText: computed(() => {
      if (!isNotSaved.value) return '';
      // Saving would also save the settings of the different instrument.
      if (foreignText.value) return `${NOT_SAVED}. Restart the instrument to discard them.`;
      return `${NOT_SAVED}. To keep them after a restart, send the command SAVE,ALL.`;
    }),
    activity,
    isBusy: computed(() => activity.value !== undefined),
    chooseMode,
    chooseFile,
    readConfiguration,
    goBack() {
      clear();
      mode.value = undefined;
    },
    run: () =>
      work('running', async ({ content }) => {
        const outcome = await tools.runScriptOnInstrument(content);
        isNotSaved.value = outcome === 'notSaved';
        if (outcome === 'finished' || outcome === 'notSaved')
          successText.value = 'Script execution finished.';
        else errorText.value = scriptFailures[outcome];
      }),
    save: () =>
      work('saving', async (loaded) => {
        if (await tools.saveScriptToFile(loaded)) successText.value = 'Configuration saved to file.';
      }),
  };
}
