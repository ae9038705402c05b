import { defineStore } from 'pinia';
import { shallowReactive, toRefs } from 'vue';
import {
  rebuildStringDataRecord,
  type FoundConfiguration,
  type replaceConfiguration,
} from '../../conversion/page-side';
import {
  dataFiles,
  discardFile,
  explainFileError,
  genericInsight,
  isCancelled,
  LogMap,
  pickFileToSave,
  reportFailure,
  reportSavedFile,
} from '../../core';
import { runInWorker } from '../../core/workers';
import { trackUnfinishedFile, replaceRecording } from '../../device';
import { StringData } from '../../records';
import { editedFileName } from './edited-file-name';
import { pickBeside } from './output-file';
import { trackConversion } from './running-conversions';
import { protectCopy, type readAndCopy } from './private-copy';
import { removePrivateCopies } from './remove-private-copies';

const createReadWorker = () =>
  new Worker(new URL('./read-configuration.worker.ts', import.meta.url), { type: 'module' });
const createSaveWorker = () =>
  new Worker(new URL('./replace-configuration.worker.ts', import.meta.url), { type: 'module' });

const NO_ROOM =
  'There is not enough disk space: saving needs room for a copy of the recording. Free up some space and choose the file again.';

const emptyState = () => ({
  file: null as File | null,
  /** The file is a debug recording, whose records are packaged and can't be read directly. */
  hasDebugWarning: false,
  /** Null until a file that contains records has been read. */
  configurationText: null as string | null,
  /** The number of bytes that belong to no record; null until the file has been read. */
  bytesLost: null as number | null,
  isReading: false,
  isSaving: false,
  /** Progress of the running task, from 0 to 1. */
  progress: 0,
});

/** Edits the configuration in a data file. Reading and saving continue while other pages are open. */
export const useDataConfigStore = defineStore('dataConfigStore', () => {
  const state = shallowReactive(emptyState());
  let record: FoundConfiguration['record'] | undefined;
  let position: FoundConfiguration['position'];
  /** A private copy of the file, since the user can choose the file itself as the output. */
  let copy: FileSystemFileHandle | undefined;
  let endProtection = () => {};
  /** True from the click on the button, including the time in which the user chooses the output file. */
  let isAtWork = false;
  let running = new AbortController();
  let tidiedUp = Promise.resolve();

  const onProgress = (fraction: number) => (state.progress = fraction);

  /** Drops the file, and stops reading or saving it. */
  function reset(): void {
    running.abort();
    running = new AbortController();
    record = copy = undefined;
    endProtection();
    tidiedUp = removePrivateCopies();
    Object.assign(state, emptyState());
  }

  async function readFile(file: File): Promise<void> {
    reset();
    const { signal } = running;
    const { isDebugRecording } = editedFileName(file.name);
    Object.assign(state, { file, hasDebugWarning: isDebugRecording, isReading: true });
    let bytesRead = 0;
    try {
      await tidiedUp;
      const found = await runInWorker<typeof readAndCopy>(createReadWorker, file, {
        signal,
        onProgress,
        tidyUpLimitMs: 0,
      });
      if (signal.aborted) return;
      ({ record, position, copy, bytesRead } = found);
      if (copy) endProtection = protectCopy(copy);
      state.configurationText = found.text ?? null;
      genericInsight('Using feature', { name: 'ReadDataConfig', function: 'getStringData' });
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.READ_FILES_ERROR,
        message: 'Failed to read file',
        advice: explainFileError(error),
      });
    }
    if (!signal.aborted) Object.assign(state, { isReading: false, bytesLost: file.size - bytesRead });
  }

  /** Writes a new file with the edited text. If the text is too long, no file is changed. */
  async function saveNewFile(): Promise<void> {
    const { file, configurationText: text } = state;
    if (!file || !text || !record || isAtWork) return;
    isAtWork = true;
    try {
      if (!copy) throw new Error(NO_ROOM);
      const edited = rebuildStringDataRecord(new StringData(record), text.replace(/\r?\n/g, '\r\n'));
      const write = (recording: File, output: FileSystemFileHandle) =>
        writeNewFile({ file: recording, record: edited, position, output }, running.signal);
      if (!(await trackConversion(cancelSaving, saveRecording(file, copy, write)))) return;
      genericInsight('Using feature', { name: 'SaveDataConfig', function: 'saveNewFile' });
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.WRITE_FILES_ERROR,
        message: 'Failed to save file',
        advice: explainFileError(error) ?? (error instanceof Error ? error.message : undefined),
      });
    } finally {
      state.isSaving = isAtWork = false;
    }
  }

  /** Returns false if the user has chosen no file. An incomplete new file is kept, unless it replaces the old one. */
  async function saveRecording(
    file: File,
    original: FileSystemFileHandle,
    write: (recording: File, output: FileSystemFileHandle) => Promise<boolean>,
  ): Promise<boolean> {
    const name = editedFileName(file.name).name;
    let picked: Awaited<ReturnType<typeof pickBeside>> = {};
    const pick = async () => {
      picked = await pickBeside([file], () => pickFileToSave(name, dataFiles()));
      if (!picked.output) return undefined;
      Object.assign(state, { isSaving: true, progress: 0 });
      running = new AbortController();
      return picked.replaced && picked.output;
    };
    await replaceRecording(original, pick, (recording) => write(recording, picked.output!));
    const { output, replaced } = picked;
    if (output && !replaced) {
      const recording = await original.getFile();
      await trackUnfinishedFile(output, () => write(recording, output)).finally(() => discardFile(output)); // removes the file if it is still empty
    }
    return output !== undefined;
  }

  /** Returns false if the user has canceled. */
  async function writeNewFile(
    request: Parameters<typeof replaceConfiguration>[0] & { output: FileSystemFileHandle },
    signal: AbortSignal,
  ): Promise<boolean> {
    try {
      await runInWorker<typeof replaceConfiguration>(createSaveWorker, request, { signal, onProgress });
      void reportSavedFile('The edited recording', request.output);
      return true;
    } catch (error) {
      if (signal.aborted && isCancelled(error)) return false;
      throw error;
    }
  }

  /** The written part is kept, unless it would replace the old file. */
  const cancelSaving = () => running.abort();

  return { ...toRefs(state), reset, readFile, saveNewFile, cancelSaving };
});
