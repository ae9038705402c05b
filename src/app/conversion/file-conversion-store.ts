import { defineStore } from 'pinia';
import { computed, shallowReactive, shallowRef, toRefs } from 'vue';
import {
  CoordinateSystemOption,
  emptyFileMeta,
  type ConversionConfig,
  type FileMeta,
} from '../../conversion/page-side';
import { genericInsight, genericLog, LogMap, reportFailure, reportSavedFile } from '../../core';
import { createFileConverter } from './file-converter';

/** The recordings that are chosen for conversion, their contents, and the scan and conversion of them. */
export const useFileConversionStore = defineStore('fileConversionStore', () => {
  /** Other pages set this file before they open the conversion page. */
  const fileForConversion = shallowRef<File | null>(null);
  const inputFiles = shallowRef<readonly File[]>([]);
  const inputBytes = computed(() => inputFiles.value.reduce((sum, { size }) => sum + size, 0));
  /** Whether the page accepts the last chosen files. */
  const areFilesValid = shallowRef(true);
  const errorMessage = shallowRef<{ title: string; text: string } | null>(null);
  /** Metadata of the last files that contained records. Its texts come from the last files that were scanned. */
  const recording = shallowRef<FileMeta>(emptyFileMeta);
  const work = shallowReactive({
    progress: 0,
    status: '',
    isReady: false,
    isWorking: false,
    isLoaded: false,
    /** There are results to show. They are kept until the selection is cleared. */
    hasLoadedOnce: false,
  });

  /** The user has canceled the scan of the chosen files. */
  const isScanCancelled = computed(
    () => inputFiles.value.length > 0 && areFilesValid.value && !work.isLoaded && work.status === 'Canceled',
  );

  const converter = createFileConverter({
    onProgressChange: (progress) => (work.progress = progress),
    onStatusChange: (status) => (work.status = status),
    onReadyChange: (isReady) => (work.isReady = isReady),
    onWorkingChange: (isWorking) => (work.isWorking = isWorking),
    onLoadedChange: (isLoaded) => (work.isLoaded = isLoaded),
    onErrorMessage(title, text, notice) {
      errorMessage.value = { title, text };
      void reportFailure(text, { code: LogMap.FILE_EXPORT_ERROR, message: notice });
    },
    onConverted: (output) => void reportSavedFile('The conversion', output),
  });

  const settings = shallowRef(converter.getCfg());
  function setConfig(changes: Partial<ConversionConfig>): void {
    converter.setConfig(changes);
    settings.value = converter.getCfg();
  }

  /** Scans the chosen files. */
  async function loadFiles(): Promise<void> {
    const files = inputFiles.value;
    areFilesValid.value = true;
    converter.setFiles(files);
    settings.value = converter.getCfg();
    try {
      const found = await converter.loadFileMeta();
      if (files === inputFiles.value) show(found);
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.FILE_EXPORT_ERROR,
        message: 'Could not set files for conversion',
      });
    }
  }

  function show(found: FileMeta): void {
    if (found.content.length === 0) {
      const { sensorConfig, stringData } = found;
      recording.value = { ...recording.value, sensorConfig, stringData };
      return;
    }
    recording.value = found;
    work.hasLoadedOnce = true;
    if (!found.content.some((kind) => kind.supportCoordinateTransformation)) {
      setConfig({ preferredCoordinateSystem: CoordinateSystemOption.ORIGINAL });
    }
  }

  /** Called when the selection has been cleared. A running conversion continues. */
  function forgetFiles(): void {
    converter.setFiles([]);
    settings.value = converter.getCfg();
    areFilesValid.value = true;
    work.hasLoadedOnce = false;
  }

  async function startExport(): Promise<void> {
    const config = converter.getCfg();
    void genericLog(`Converting file: ${JSON.stringify(config)}`, {
      code: LogMap.FILE_EXPORT_START,
      copyInsight: false,
    });
    genericInsight('Using feature', {
      name: 'File conversion',
      type: 'NewConverter',
      function: 'startExport',
      config,
      numberOfFiles: inputFiles.value.length,
    });
    await converter.convert();
  }

  return {
    fileForConversion,
    inputFiles,
    inputBytes,
    areFilesValid,
    errorMessage,
    recording,
    ...toRefs(work),
    isScanCancelled,
    settings,
    setConfig,
    loadFiles,
    forgetFiles,
    startExport,
    cancel: converter.cancel,
  };
});
