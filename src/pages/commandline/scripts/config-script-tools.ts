import { computed } from 'vue';
import { commandBlocker, useCommandLineStore } from '../../../app';
import {
  appPackageInfo,
  errorText,
  explainFileError,
  genericInsight,
  LogMap,
  reportFailure,
  saveFile,
} from '../../../core';
import {
  createInstrumentCommands,
  getFirmwareSupport,
  leavesUnsavedSettings,
  scriptLines,
  useInstrumentStore,
} from '../../../device';
import { foreignSettingsWarning } from './foreign-settings';
import { configExportFileName, formatConfigExport, isScriptText } from './script-format';

export interface ConfigScript {
  content: string;
  /** The suggested file name, if the configuration was read from the instrument. */
  suggestedFileName?: string;
}

/**
 * `notSaved`: finished, but the script has not saved all the settings that it has changed. `brokenOff`: a line failed, and the
 * lines before it remain in effect. `notRun`: nothing was sent.
 */
export type ScriptOutcome = 'finished' | 'notSaved' | 'brokenOff' | 'notRun';

const code = LogMap.COMMAND_ERROR;
const STOP_FIRST = 'Stop the measurement first.';
const scriptFiles = { description: 'Korvel config script', accept: { 'text/plain': ['.cfg'] } };

/** A whole configuration has about 2 KB. A preview of several megabytes would block the page. */
const MAX_SCRIPT_BYTES = 1_000_000;

/** Throws an error whose message is meant for the user. */
async function readScriptFile(file: File): Promise<ConfigScript> {
  if (!file.name.toLowerCase().endsWith('.cfg')) {
    throw new Error('Select a Korvel configuration script ending with .cfg.');
  }
  if (file.size > MAX_SCRIPT_BYTES) throw new Error('The file is too large for a configuration script.');
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (!isScriptText(bytes)) {
    throw new Error(
      'A script file may contain only printable ASCII characters, line breaks, and null bytes.',
    );
  }
  return { content: new TextDecoder().decode(bytes) };
}

/** Returns false if the user canceled, or after a failure, which has been reported. */
async function saveScriptToFile({ content, suggestedFileName }: ConfigScript): Promise<boolean> {
  if (!content || !suggestedFileName) return false;
  try {
    if (!(await saveFile(suggestedFileName, scriptFiles, content))) return false;
    genericInsight('Using feature', { name: 'ExportConfig', function: 'saveScriptToFile' });
    return true;
  } catch (error) {
    await reportFailure(error, { code, message: 'Could not export config', advice: explainFileError(error) });
    return false;
  }
}

/** Runs scripts on the instrument, and creates a script from its settings. */
export function createConfigScriptTools() {
  const instrumentStore = useInstrumentStore();
  const commandLine = useCommandLineStore();

  const canRunScript = computed(() => instrumentStore.hasLiveInstrument);
  const supportsConfigScriptExport = computed(() => {
    const { fwVersion, isStreaming } = instrumentStore;
    // If the instrument was measuring when it was connected, its firmware version is unknown until the measurement ends.
    return getFirmwareSupport(fwVersion).supportsConfigScriptExport || (!fwVersion && isStreaming === true);
  });
  const canDownloadConfig = computed(() => canRunScript.value && supportsConfigScriptExport.value);

  /** Throws an error whose message is meant for the user. */
  async function prepareInstrumentConfig(): Promise<ConfigScript | undefined> {
    if (!canDownloadConfig.value) return undefined;
    if (instrumentStore.isStreaming) throw new Error(STOP_FIRST);
    const lines = await createInstrumentCommands().getConfigScript();
    if (!lines?.length) {
      commandLine.addLines('No configuration was returned by the instrument.\r\n', 'META');
      return undefined;
    }
    const { instrumentName, serialNumberString6 } = instrumentStore.id;
    const exportTime = new Date();
    return {
      content: formatConfigExport(lines, {
        instrumentName,
        serialNumber: serialNumberString6,
        firmwareVersion: instrumentStore.fwVersion?.fwString,
        softwareVersion: appPackageInfo.version,
        exportTime,
      }),
      suggestedFileName: configExportFileName(instrumentName, exportTime),
    };
  }

  /** Reports to the user which line failed and why, or why the script could not run. */
  async function runScriptOnInstrument(text: string): Promise<ScriptOutcome> {
    const instrument = instrumentStore.instrument;
    if (!text || !canRunScript.value || !instrument) return 'notRun';
    const blocker = scriptLines(text).map(commandBlocker).find(Boolean);
    if (blocker) {
      await reportFailure(blocker, { code, message: 'Could not run script', advice: blocker });
      return 'notRun';
    }
    try {
      const isDone = await instrumentStore.runInQueue(() => instrument.runScript(text));
      genericInsight('Using feature', { name: 'RunScriptFile', function: 'runScriptOnInstrument' });
      if (!isDone) return 'brokenOff';
      return leavesUnsavedSettings(scriptLines(text), instrument.config) ? 'notSaved' : 'finished';
    } catch (error) {
      const advice = instrument.isStreaming ? STOP_FIRST : errorText(error);
      await reportFailure(error, { code, message: 'Could not run script', advice });
      return 'notRun';
    }
  }

  return {
    findForeignSettings: (script: string) => foreignSettingsWarning(script, instrumentStore.id.serialNumber),
    canRunScript,
    supportsConfigScriptExport,
    canDownloadConfig,
    readScriptFile,
    prepareInstrumentConfig,
    runScriptOnInstrument,
    saveScriptToFile,
  };
}

export type ConfigScriptTools = ReturnType<typeof createConfigScriptTools>;
