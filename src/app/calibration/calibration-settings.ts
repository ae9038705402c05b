import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue';
import type { CalibrationConfig } from '../../calibration';
import { useInstrumentStore } from '../../device';
import { noIron, type CompassSettings, type FileSettings, type Iron } from './file-settings';
import { compassOfInstrument, hasInstrument } from './instrument-compass';
import { notifyMissingData } from './notify-missing-data';

export const calibrationModeOptions = ['Hard iron', 'Hard and soft iron'] as const;
export const calibrationLevelOptions = ['Use 3D', 'Use 2D', 'Auto'] as const;
export const initialValueSources = ['Nominal', 'Instrument', 'From file', 'User input'] as const;
type InitialValueSource = (typeof initialValueSources)[number];

/** Whether the instrument has sent every value of its calibration. The engine refuses a calibration with gaps. */
const isWhole = ({ iron: { hardIron, softIron } }: CompassSettings) =>
  [...hardIron, ...softIron.flat()].every(Number.isFinite);

/** The user's choices before a calibration, and the engine's configuration that follows from them. */
export function createCalibrationSettings(file: {
  fileSettings: Ref<FileSettings>;
  hasStringConfig: Ref<boolean>;
  isFileLoaded: Ref<boolean>;
  fileSerialNumber: Ref<number | undefined>;
}) {
  const instrumentStore = useInstrumentStore();
  const selectedCalibrationMode = ref<(typeof calibrationModeOptions)[number]>('Hard iron');
  const selectedCalibrationLevel = ref<(typeof calibrationLevelOptions)[number]>('Auto');
  const userIron = reactive(noIron());

  const compassNow = computed(() => {
    const { instrument } = instrumentStore;
    return instrument && hasInstrument() ? compassOfInstrument(instrument) : undefined;
  });
  const wholeCompassNow = computed(() =>
    compassNow.value && isWhole(compassNow.value) ? compassNow.value : undefined,
  );
  /** The data comes from a different instrument than the connected one. */
  const hasDifferentId = computed(() => {
    const { serialNumber } = instrumentStore.id;
    const isKnown = file.fileSerialNumber.value !== undefined && hasInstrument() && serialNumber > 0;
    return isKnown && serialNumber !== file.fileSerialNumber.value;
  });
  const compassOfSameInstrument = computed(() => (hasDifferentId.value ? undefined : wholeCompassNow.value));
  /** The settings when the file was opened. A calibration that is saved later was not in use during the recording. */
  const compassThen = shallowRef<CompassSettings>();
  watch(
    [file.isFileLoaded, compassOfSameInstrument],
    ([isLoaded, now]) => (compassThen.value = isLoaded ? (compassThen.value ?? now) : undefined),
    { flush: 'sync' },
  );
  /**
   * The settings during the recording. A file without settings is assumed to come from the connected instrument, unless it
   * contains a different serial number.
   */
  const recordedWith = computed(() =>
    file.hasStringConfig.value ? file.fileSettings.value : compassThen.value,
  );

  const usualSource = computed<InitialValueSource>(() => {
    if (file.hasStringConfig.value) return 'From file';
    return compassOfSameInstrument.value ? 'Instrument' : 'Nominal';
  });
  /** The user's choice of another source for this file. It stays if the connection changes. */
  const chosenSource = ref<InitialValueSource>();
  const sourceFieldcalParams = computed({
    get: () => chosenSource.value ?? usualSource.value,
    set: (source) => (chosenSource.value = source === usualSource.value ? undefined : source),
  });
  watch(file.isFileLoaded, () => (chosenSource.value = undefined), { flush: 'sync' });

  /** The initial values are the objects of their source, not copies, so that the user's edits stay in the source. */
  const calibrationConfig = computed<CalibrationConfig>(() => {
    const { rotXY, rotXZ, rotYZ } = recordedWith.value ?? file.fileSettings.value;
    const ironThen = recordedWith.value?.iron;
    const initial: Iron = {
      Nominal: noIron(),
      Instrument: compassNow.value?.iron ?? noIron(),
      'From file': file.fileSettings.value.iron,
      'User input': userIron,
    }[sourceFieldcalParams.value];
    return {
      hiInit: initial.hardIron,
      siInit: initial.softIron,
      ...(ironThen && { hiFile: ironThen.hardIron, siFile: ironThen.softIron }),
      calibrationMode: calibrationModeOptions.indexOf(selectedCalibrationMode.value),
      calibrationLevel: calibrationLevelOptions.indexOf(selectedCalibrationLevel.value),
      rotXY,
      rotXZ,
      rotYZ,
    };
  });

  return {
    selectedCalibrationMode,
    selectedCalibrationLevel,
    sourceFieldcalParams,
    usualSource,
    hasDifferentId,
    compassNow,
    recordedWith,
    calibrationConfig,

    /** Notifies the user if there are no such values. */
    getCalibrationParametersFromInstrument(): void {
      if (hasInstrument() && !compassNow.value) {
        notifyMissingData('No calibration data found in instrument');
      }
    },

    resetSettings(): void {
      selectedCalibrationMode.value = 'Hard iron';
      selectedCalibrationLevel.value = 'Auto';
      chosenSource.value = undefined;
    },
  };
}
