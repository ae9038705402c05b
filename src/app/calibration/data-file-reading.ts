/*
 * Turns the chosen file into the state that a calibration starts from. Assigning dataFile is the
 * trigger: the watcher aborts the previous reading, clears the state with forget, reads the file
 * in a worker alongside the compass, and passes the outcome to take. The refs describe the
 * recording and its selected range, while the raw samples stay in a plain variable behind a
 * getter.
 */
import { ref, shallowRef, watch, type Ref } from 'vue';
import type { CalibrationFile, CalibrationSamples } from '../../calibration';
import { explainFileError, LogMap, reportFailure } from '../../core';
import { parseFileSettings, unknownSettings } from './file-settings';
import { readCompass } from './instrument-compass';
import { readFileInWorker } from './workers';

export type CalibrationProgress =
  | 'No file selected'
  | 'Reading data file'
  | 'Dataset ready'
  | 'Calibrating'
  | 'Calibration done'
  | 'Calibration failed'
  | 'No data in file';

/** Reads the chosen file. Choosing another file cancels the previous reading. */
export function createDataFileReading(progressStatus: Ref<CalibrationProgress>) {
  const dataFile = shallowRef<File>();
  const progressNumber = ref(0);
  const isFileLoaded = ref(false);
  // Starts as true, so that false means a file was read and had no magnetometer data.
  const hasMagnetometerData = ref(true);
  const compensatedCount = ref(0);
  const otherClockCount = ref(0);
  const attitudeKind = ref<CalibrationSamples['attitudeKind']>();
  const selectorDates = shallowRef<Date[]>([]);
  const selectorValues = shallowRef<Float32Array[]>([]);
  const selectorFrom = shallowRef<Date>();
  const selectorTo = shallowRef<Date>();
  const hasStringConfig = ref(false);
  const fileSettings = ref(unknownSettings());
  /** The serial number of the instrument that made the recording. */
  const fileSerialNumber = ref<number>();
  /** Not reactive, since the samples can take hundreds of megabytes. */
  let samples: CalibrationSamples | undefined;

  function forget(): void {
    samples = undefined;
    progressNumber.value = 0;
    isFileLoaded.value = false;
    hasMagnetometerData.value = true;
    compensatedCount.value = 0;
    otherClockCount.value = 0;
    attitudeKind.value = undefined;
    selectorDates.value = [];
    selectorValues.value = [];
    selectorFrom.value = undefined;
    selectorTo.value = undefined;
    hasStringConfig.value = false;
    fileSettings.value = unknownSettings();
    fileSerialNumber.value = undefined;
  }

  function take({ samples: read, overview }: CalibrationFile): void {
    hasMagnetometerData.value = read.magTime.length > 0;
    // Leaves isFileLoaded false and samples undefined, as forget set them before the reading.
    if (!hasMagnetometerData.value) {
      progressStatus.value = 'No data in file';
      return;
    }
    samples = read;
    compensatedCount.value = read.compensatedCount;
    otherClockCount.value = read.otherClockCount;
    attitudeKind.value = read.attitudeKind;
    selectorDates.value = Array.from(overview.times, (time) => new Date(time));
    selectorValues.value = overview.values;
    // The whole recording is selected at first: times of 0, 1000 and 2000 give a range from 0 to
    // 2000 ms. Without times both ends are undefined, which loadDataset treats as no range.
    selectorFrom.value = selectorDates.value[0];
    selectorTo.value = selectorDates.value.at(-1);
    hasStringConfig.value = read.stringConfig !== '';
    if (hasStringConfig.value) fileSettings.value = parseFileSettings(read.stringConfig);
    fileSerialNumber.value = hasStringConfig.value ? fileSettings.value.serialNumber : read.serialNumber;
    // Set last, so that a synchronous watcher of it finds the other values in place.
    isFileLoaded.value = true;
  }

  watch(
    dataFile,
    async (file, _before, onCleanup) => {
      const reading = new AbortController();
      onCleanup(() => reading.abort());
      forget();
      progressStatus.value = file ? 'Reading data file' : 'No file selected';
      if (!file) return;
      const { signal } = reading;
      try {
        // A late message from an aborted reading would otherwise overwrite the progress of the
        // next file.
        const onProgress = (share: number) => {
          if (!signal.aborted) progressNumber.value = share;
        };
        // A file without settings is assumed to come from the connected instrument.
        const [read] = await Promise.all([readFileInWorker(file, { signal, onProgress }), readCompass()]);
        // Reached only when both the file and the compass were read. If either fails, the catch
        // block drops the file.
        if (!signal.aborted) take(read);
      } catch (error) {
        if (signal.aborted) return;
        // Triggers this watcher at once: it aborts this reading, forgets everything and sets the
        // status to 'No file selected' before the failure is reported. The check above keeps an
        // aborted reading from removing a newer file.
        dataFile.value = undefined;
        await reportFailure(error, {
          code: LogMap.READ_FILES_ERROR,
          message: 'Failed to read file',
          advice: explainFileError(error) ?? 'Choose the file again, or choose a different file.',
        });
      }
    },
    { flush: 'sync' },
  );

  return {
    dataFile,
    progressNumber,
    isFileLoaded,
    hasMagnetometerData,
    compensatedCount,
    otherClockCount,
    attitudeKind,
    selectorDates,
    selectorValues,
    selectorFrom,
    selectorTo,
    hasStringConfig,
    fileSettings,
    fileSerialNumber,
    // A function, because forget and take replace the variable. A plain property would keep the
    // undefined it had at creation.
    samples: () => samples,
  };
}
