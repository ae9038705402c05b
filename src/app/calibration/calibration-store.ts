/*
 * Takes a recorded file through three steps: choosing a range, calibrating from it and taking over
 * the result. The settings and result parts are built on the refs of the file reading, and
 * progressStatus is written both here and by that reading. loadDataset puts the chosen range into
 * inData, which startBatchCalibration needs before it can calculate and hand its output to
 * takeResult. A change of dataFile stops the calculation and returns to step 1.
 */
import { defineStore } from 'pinia';
import { computed, ref, shallowRef, watch } from 'vue';
import type { CalibrationInData } from '../../calibration';
import { LogMap, reportFailure } from '../../core';
import { createCalibrationResult } from './calibration-result';
import { createCalibrationSettings } from './calibration-settings';
import { createDataFileReading, type CalibrationProgress } from './data-file-reading';
import { hasInstrument, readCompass } from './instrument-compass';
import { runCompassCalibration } from './run-compass-calibration';
import { selectCalibrationRange } from './selected-range';
import { notifyMissingData } from './notify-missing-data';

/** The calibration of a longer range would take too long. */
const MAX_RANGE_MS = 5 * 3_600_000;

/** The compass calibration from a recorded file, from the choice of the file to the saved result. */
export const useCalibrationStore = defineStore('CalibrationStore', () => {
  const progressStatus = ref<CalibrationProgress>('No file selected');
  const { samples, ...file } = createDataFileReading(progressStatus);
  const { resetSettings, ...settings } = createCalibrationSettings(file);
  const { takeResult, resetResult, ...result } = createCalibrationResult({ ...file, ...settings });
  const { dataFile, selectorFrom, selectorTo } = file;

  const step = ref<1 | 2 | 3>(1);
  const inData = shallowRef<CalibrationInData>();
  // Milliseconds, or 0 while either end is unset. From 10:00 to 15:00 gives 18,000,000, which
  // equals MAX_RANGE_MS and already counts as too large.
  const selectorDuration = computed(() =>
    selectorFrom.value && selectorTo.value ? selectorTo.value.getTime() - selectorFrom.value.getTime() : 0,
  );

  function loadDataset(): void {
    const recorded = samples();
    if (!recorded || !selectorFrom.value || !selectorTo.value) notifyMissingData('No range selected');
    else {
      inData.value = selectCalibrationRange(recorded, selectorFrom.value, selectorTo.value);
      if (!recorded.attitudeKind) notifyMissingData('No INS or AHRS data in data file');
    }
    settings.getCalibrationParametersFromInstrument();
    progressStatus.value = 'Dataset ready';
    step.value = 2;
  }

  // The controller of the current calculation, undefined when none runs. Its identity also tells
  // an awaiting run whether it has been stopped or replaced.
  let run: AbortController | undefined;
  const isCalibrating = ref(false);

  /** Stops the calculation, which then has no result. */
  function stopCalibrating(): void {
    run?.abort();
    run = undefined;
    isCalibrating.value = false;
  }

  async function startBatchCalibration(): Promise<void> {
    stopCalibrating();
    result.outData.value = undefined;
    if (!inData.value) {
      progressStatus.value = 'No data in file';
      return;
    }
    const thisRun = (run = new AbortController());
    isCalibrating.value = true;
    progressStatus.value = 'Calibrating';
    try {
      await readCompass();
      // The user may have stopped, restarted or chosen another file during the await. Without this
      // check an old run would go on and write its status over the new one's.
      if (run !== thisRun) return;
      const config = settings.calibrationConfig.value;
      const outData = await runCompassCalibration(inData.value, config, thisRun.signal);
      if (run !== thisRun) return;
      progressStatus.value = 'Calibration done';
      if (!outData) return;
      takeResult(outData, config.calibrationLevel);
      step.value = 3;
    } catch (error) {
      if (run !== thisRun) return;
      progressStatus.value = 'Calibration failed';
      await reportFailure(error, {
        code: LogMap.COMPASS_CALIBRATION_FAILED,
        message: 'Batch calibration failed',
        advice: 'Try again, or select a different range of data.',
      });
    } finally {
      // Runs after the early returns too, so the check keeps an old run from aborting its
      // successor. After a failure isCalibrating stays true until reportFailure has settled.
      if (run === thisRun) stopCalibrating();
    }
  }

  // Synchronous, so that code after the assignment of a file can't see the inData of the previous
  // one.
  watch(
    dataFile,
    () => {
      stopCalibrating();
      resetResult();
      inData.value = undefined;
      step.value = 1;
    },
    { flush: 'sync' },
  );

  return {
    ...file,
    ...settings,
    ...result,
    progressStatus,
    selectorDuration,
    isToLargeSelection: computed(() => selectorDuration.value >= MAX_RANGE_MS),
    hasInstrument: computed(hasInstrument),
    step,
    inData,
    loadDataset,
    isCalibrating,
    startBatchCalibration,
    stopCalibrating,
    readCompass,
    storesReset(): void {
      // If no file was chosen, this changes nothing and no watcher runs, which is why the result
      // is also reset below.
      dataFile.value = undefined;
      resetSettings();
      resetResult();
    },
  };
});
