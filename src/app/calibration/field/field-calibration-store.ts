import { defineStore } from 'pinia';
import { computed, ref, shallowRef, watch } from 'vue';
import {
  fieldCalibrationNotes,
  markCalibrationUndecided,
  useInstrumentStore,
  type FieldCalibrationNote,
  type InstrumentConfig,
} from '../../../device';
import { adviceFor, isEnough, TurnProgress } from './turn-progress';

const POINTS_BETWEEN_COUNTS = 10;

/** Follows the rotation while the instrument calibrates itself, independent of the open page. */
export const useFieldCalibrationStore = defineStore('fieldCalibrationStore', () => {
  const instrumentStore = useInstrumentStore();
  const progress = new TurnProgress();
  /** The coverage of the connected instrument's last rotation in percent. */
  const coverage = ref(0);
  /** The serial number of the instrument that was rotated. */
  let rotated: number | undefined;
  /** False if the calibration was already running when the application connected. The real coverage may then be higher. */
  const hasSeenWholeTurn = ref(true);
  /** The settings before the calibration. Undefined if another computer started it. */
  const startedWith = shallowRef<FieldCalibrationNote>();
  /** The calibration as it was read before the running or last measurement. */
  const readBefore = shallowRef<InstrumentConfig['magnetometerCalibration']>();
  /** The instrument estimated its calibration during a normal measurement. */
  const isAfterEstimation = ref(false);
  /** The serial number of the instrument that measured last. It can't be read during a measurement. */
  let measured = NaN;

  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      if (!isStreaming) return;
      measured = instrumentStore.id.serialNumber;
      readBefore.value = instrumentStore.instrument?.config.magnetometerCalibration;
      startedWith.value = undefined;
    },
    { immediate: true, flush: 'sync' },
  );
  watch(
    () => instrumentStore.id.serialNumber,
    (serialNumber) => {
      if (rotated && serialNumber && rotated !== serialNumber) coverage.value = 0;
    },
    { flush: 'sync' },
  );
  watch(
    () => (instrumentStore.isFieldCalibrating ? instrumentStore.instrument : null),
    (instrument, _before, onCleanup) => {
      if (!instrument) return;
      const { dataNew, id } = instrument;
      const newest = dataNew.instantSubscribe('FieldCalibrationData');
      const attitude = dataNew.instantSubscribe('AhrsDataV2');
      progress.clear();
      coverage.value = 0;
      rotated = id.serialNumber;
      startedWith.value = undefined;
      hasSeenWholeTurn.value = instrument.settingsReads > 0; // settings can't be read during a calibration

      const count = () => {
        const { x, y, z } = newest.value?.hardIron ?? { x: 0, y: 0, z: 0 };
        coverage.value = progress.coverage([x, y, z]);
      };
      let pointCount = 0;
      const endFollowing = watch(newest, (record) => {
        if (!record) return;
        const { x, y, z } = record.newPoint;
        progress.add(x, y, z);
        if (++pointCount % POINTS_BETWEEN_COUNTS === 0) count();
        const serialNumber = id.serialNumber ?? attitude.value?.serialNumber;
        rotated ??= serialNumber;
        startedWith.value ??= fieldCalibrationNotes.get(serialNumber);
        // The measurement was noticed while the previous instrument was still the current one. The value is its calibration.
        if (serialNumber && serialNumber !== measured) readBefore.value = undefined;
      });
      onCleanup(() => {
        endFollowing();
        count();
        dataNew.instantUnsubscribe('FieldCalibrationData');
        dataNew.instantUnsubscribe('AhrsDataV2');
      });
    },
    { immediate: true, flush: 'sync' },
  );
  watch(
    [
      () => instrumentStore.instrument,
      () => instrumentStore.isStreaming,
      () => instrumentStore.isFieldCalibrating,
    ],
    ([instrument, isStreaming, isFieldCalibrating], [previous]) => {
      if (isStreaming) isAfterEstimation.value = !isFieldCalibrating;
      else if (instrument !== previous) {
        const { isUndecided = false, isAfterEstimation: isEstimated = false } =
          fieldCalibrationNotes.get(instrument?.id.serialNumber) ?? {};
        isAfterEstimation.value = isUndecided && isEstimated;
      }
    },
    { immediate: true, flush: 'sync' },
  );
  watch(
    () => instrumentStore.showSaveCalibrationDialog,
    (isAsked) => {
      const { instrument, id } = instrumentStore;
      if (!isAsked || !instrument) return;
      const note = fieldCalibrationNotes.get(id.serialNumber);
      const hasOnlyMeasured = isAfterEstimation.value && !instrumentStore.inAhrsEstimationMode;
      if (id.serialNumber === measured ? hasOnlyMeasured : note?.isUndecided || !isAfterEstimation.value) {
        // The rotation ended before that measurement, before the start of the application, or while another instrument was connected.
        hasSeenWholeTurn.value = false;
        readBefore.value = undefined;
        startedWith.value = note;
        if (hasOnlyMeasured) isAfterEstimation.value = note?.isAfterEstimation ?? false;
      }
      const magnetometerCalibration = readBefore.value ?? startedWith.value?.magnetometerCalibration;
      markCalibrationUndecided(instrument, {
        magnetometerCalibration,
        isAfterEstimation: isAfterEstimation.value,
      });
    },
    { immediate: true, flush: 'sync' },
  );

  return {
    coverage,
    hasSeenWholeTurn,
    startedWith,
    isAfterEstimation,
    /** The compass calibration before and after the last measurement, if known. */
    calibrationBefore: computed(() => readBefore.value ?? startedWith.value?.magnetometerCalibration),
    calibrationAfter: computed(() => {
      const now = instrumentStore.instrument?.config.magnetometerCalibration;
      return now === readBefore.value ? undefined : now; // the calibration could not be read again
    }),
    isTurnEnough: computed(() => isEnough(coverage.value)),
    advice: computed(() => adviceFor(instrumentStore.isFieldCalibrating, coverage.value)),
  };
});
