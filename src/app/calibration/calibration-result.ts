/*
 * Holds the outcome of one calibration and derives from it what the page shows and saves.
 * `takeResult` stores the engine's output and chooses the AHRS mode and the views, and the
 * computed values turn the output into a summary and a command script. Saving to a file writes
 * that script, while saving to the instrument sends the same iron values and AHRS mode directly.
 * Both saved flags belong to the current script and are dropped when it changes.
 */
import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import {
  isLargerError,
  StatusFlag,
  summarizeCalibrationStatus,
  type CalibrationOutData,
} from '../../calibration';
import { calibrationScript, roundedIron } from './calibration-script';
import type { CompassSettings, FileSettings, Iron } from './file-settings';
import { hasInstrument, sendCalibration } from './instrument-compass';
import { saveCalibrationScript } from './save-script';

interface Origin {
  fileSettings: Ref<FileSettings>;
  dataFile: Ref<File | undefined>;
  selectorFrom: Ref<Date | undefined>;
  selectorTo: Ref<Date | undefined>;
  /** The compass settings of the connected instrument, and of the instrument that recorded the file, if known. */
  compassNow: Ref<CompassSettings | undefined>;
  recordedWith: Ref<CompassSettings | undefined>;
}

/** The result of a calibration, its views, and saving it. */
export function createCalibrationResult(origin: Origin) {
  const { fileSettings, dataFile, selectorFrom, selectorTo, compassNow, recordedWith } = origin;
  // Shallow, so only replacing the whole result updates the computed values. A change inside the
  // result would go unnoticed.
  const outData = shallowRef<CalibrationOutData>();
  const views = createViews();
  const show2DResults = ref(true);
  const ahrsMode = ref<0 | 1 | 2>(0);
  const recommendedAhrsMode = ref<0 | 1>(0);
  const addAhrsCommand = ref(false);
  const hasSavedToFile = ref(false);
  const hasSavedToInstrument = ref(false);

  const summary = computed(() => outData.value && summarizeCalibrationStatus(outData.value.status));
  // Undefined unless the engine returned both hard and soft iron. The script is then empty and
  // nothing can be saved.
  const iron = computed<Iron | undefined>(() => {
    const { hi, si } = outData.value ?? {};
    return hi && si && { hardIron: hi, softIron: si };
  });
  const newAhrsMode = computed(() => (addAhrsCommand.value ? ahrsMode.value : undefined));
  const commandScript = computed(() =>
    iron.value
      ? calibrationScript(iron.value, {
          ...fileSettings.value,
          dataFileName: dataFile.value?.name,
          from: selectorFrom.value,
          to: selectorTo.value,
          ahrsMode: newAhrsMode.value,
        })
      : '',
  );

  /**
   * A horizontal rotation doesn't change the Z terms, but their initial values can differ from those in the instrument. An
   * instrument that isn't connected gets them with the script.
   */
  const replacesVerticalTerms = computed(() => {
    // Only a horizontal estimate, level 1, can carry vertical terms over from its initial values.
    // If the previous settings are unknown, the terms count as replaced.
    if (!iron.value || outData.value?.estLevel !== 1) return false;
    const known = hasInstrument() ? compassNow.value : recordedWith.value;
    return !known || verticalTerms(known.iron) !== verticalTerms(iron.value);
  });

  /** Marks the result as not saved: the script has changed since it was saved. */
  function forgetSaved(): void {
    hasSavedToFile.value = false;
    hasSavedToInstrument.value = false;
  }
  // Synchronous, so the flags are already correct for code that reads them right after changing an
  // option.
  watch(commandScript, forgetSaved, { flush: 'sync' });

  return {
    outData,
    ...views.switches,
    show2DResults,
    ahrsMode,
    recommendedAhrsMode,
    addAhrsCommand,
    hasSavedToFile,
    hasSavedToInstrument,
    commandScript,
    calibrationSummary: computed(() => summary.value?.text ?? ''),
    canSaveEstimation: computed(() => Boolean(summary.value?.canSave && iron.value)),
    replacesVerticalTerms,
    /** The typical error is not reliable, for example because the field changed during the rotation. */
    isUncertain: computed(() => outData.value?.status[StatusFlag.uncertain] === 1),
    hasLargerError: computed(() => {
      const { stdDegError, stdDegErrorFile } = outData.value ?? {};
      return isLargerError(stdDegError, stdDegErrorFile);
    }),

    takeResult(result: CalibrationOutData, level: number): void {
      outData.value = result;
      // Only ever switches the command on. A later result without such a text leaves the choice as
      // it is, until `resetResult` clears it.
      if (result.info.some((text) => text.includes('AHRS'))) addAhrsCommand.value = true;
      recommendedAhrsMode.value = result.status[StatusFlag.largeHeadingError] ? 1 : 0;
      ahrsMode.value = recommendedAhrsMode.value;
      // `level` is an index into `calibrationLevelOptions`. With 2, "Auto", the level that the
      // engine used decides: `estLevel` 1 shows the 2D results and 0 doesn't. Otherwise the user's
      // choice counts, and only 1, "Use 2D", shows them.
      show2DResults.value = level === 2 ? result.estLevel === 1 : level === 1;
      if (hasTooLittleData(result)) views.showTableOnly();
    },

    async saveCalibrationToFile(): Promise<void> {
      const isSaved = await saveCalibrationScript(commandScript.value, fileSettings.value);
      if (isSaved) hasSavedToFile.value = true;
    },

    async saveCalibrationToInstrument(): Promise<void> {
      if (!hasInstrument() || !iron.value) return;
      if (await sendCalibration(iron.value, newAhrsMode.value)) hasSavedToInstrument.value = true;
    },

    // Removing the result empties the script, and that change in turn clears both saved flags.
    resetResult(): void {
      outData.value = undefined;
      addAhrsCommand.value = false;
      views.reset();
    },
  };
}

/**
 * Joins the six values that involve Z: the third hard iron value, the last value of the first two
 * rows, and the whole third row. They are rounded first, so that differences below the script's
 * precision don't count.
 */
const verticalTerms = ({ hardIron, softIron: [first, second, third] }: Iron) =>
  [hardIron[2], first[2], second[2], ...third].map(roundedIron).join();

/**
 * Depends on the engine's wording: if the text changes there, it must change here too.
 */
const hasTooLittleData = ({ info }: CalibrationOutData) =>
  info.some((text) => text.includes('Not enough data to run estimation'));

/** The open views of the result. At least one is always open. */
function createViews() {
  const switches = {
    showDataTable: ref(true),
    showPointChart: ref(true),
    showMagChart: ref(false),
    showNormChart: ref(true),
  };
  const { showDataTable, ...charts } = switches;
  const showCharts = (isShown: boolean) => {
    for (const chart of Object.values(charts)) chart.value = isShown;
  };
  // Closing the last open view opens all of them, including the magnetometer chart, which `reset`
  // leaves closed.
  watch(Object.values(switches), (shown) => {
    if (shown.includes(true)) return;
    showDataTable.value = true;
    showCharts(true);
  });
  return {
    switches,
    showTableOnly(): void {
      showDataTable.value = true;
      showCharts(false);
    },
    reset(): void {
      showDataTable.value = true;
      showCharts(true);
      charts.showMagChart.value = false;
    },
  };
}
