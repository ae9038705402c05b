import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue';
import type { CalibrationConfig } from '../../calibration';
import { useInstrumentStore } from '../../device';
import { noIron, type CompassSettings, type FileSettings, type Iron } from './file-settings';
import { compassOfInstrument, hasInstrument } from './instrument-compass';
import { tellMissing } from './tell-missing';

export const calibrationModeOptions = ['Hard iron', 'Hard and soft iron'] as const;
export const calibrationLevelOptions = ['Use 3D', 'Use 2D', 'Auto'] as const;
export const initialValueSources = ['Nominal', 'Instrument', 'From file', 'User input'] as const;

/** What the user chooses before a calibration, and what the engine gets of it. */
export function createCalibrationSettings(file: {
  fileSettings: Ref<FileSettings>;
  hasStringConfig: Ref<boolean>;
  isFileLoaded: Ref<boolean>;
}) {
  const instrumentStore = useInstrumentStore();
  const selectedCalibrationMode = ref<(typeof calibrationModeOptions)[number]>('Hard iron');
  const selectedCalibrationLevel = ref<(typeof calibrationLevelOptions)[number]>('Auto');
  const sourceFieldcalParams = ref<(typeof initialValueSources)[number]>('From file');
  const userIron = reactive(noIron());

  const compassNow = computed(() => {
    const { instrument } = instrumentStore;
    return instrument && hasInstrument() ? compassOfInstrument(instrument) : undefined;
  });
  /** When the file was opened: a calibration that is saved on the instrument later was not in use while it recorded. */
  const compassThen = shallowRef<CompassSettings>();
  watch(
    [file.isFileLoaded, compassNow],
    ([isLoaded, now]) => (compassThen.value = isLoaded ? (compassThen.value ?? now) : undefined),
    { flush: 'sync' },
  );
  /** What the samples were recorded with. A file that doesn't tell is taken to come from the connected instrument. */
  const recordedWith = computed(() =>
    file.hasStringConfig.value ? file.fileSettings.value : compassThen.value,
  );

  /** The initial values are those of their source and no copies: what the user edits stays there. */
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

  const usualSource = computed(() => {
    if (file.hasStringConfig.value) return 'From file';
    return compassNow.value ? 'Instrument' : 'Nominal';
  });
  watch(
    file.isFileLoaded,
    (isLoaded) => {
      if (isLoaded) sourceFieldcalParams.value = usualSource.value;
    },
    { flush: 'sync' },
  );
  watch(usualSource, (now, before) => {
    if (sourceFieldcalParams.value === before) sourceFieldcalParams.value = now; // the user has chosen no other
  });

  return {
    selectedCalibrationMode,
    selectedCalibrationLevel,
    sourceFieldcalParams,
    usualSource,
    compassNow,
    recordedWith,
    calibrationConfig,

    /** Tells the user when there are none. */
    getCalibrationParametersFromInstrument(): void {
      if (hasInstrument() && !compassNow.value) {
        tellMissing('No calibration data found in instrument');
      }
    },

    resetSettings(): void {
      selectedCalibrationMode.value = 'Hard iron';
      selectedCalibrationLevel.value = 'Auto';
      sourceFieldcalParams.value = 'From file';
    },
  };
}
