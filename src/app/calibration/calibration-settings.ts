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

/** The instrument has left out no value of its calibration. The engine refuses to work with one that has gaps. */
const isWhole = ({ iron: { hardIron, softIron } }: CompassSettings) =>
  [...hardIron, ...softIron.flat()].every(Number.isFinite);

/** What the user chooses before a calibration, and what the engine gets of it. */
export function createCalibrationSettings(file: {
  fileSettings: Ref<FileSettings>;
  hasStringConfig: Ref<boolean>;
  isFileLoaded: Ref<boolean>;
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
  /** When the file was opened: a calibration that is saved on the instrument later was not in use while it recorded. */
  const compassThen = shallowRef<CompassSettings>();
  watch(
    [file.isFileLoaded, wholeCompassNow],
    ([isLoaded, now]) => (compassThen.value = isLoaded ? (compassThen.value ?? now) : undefined),
    { flush: 'sync' },
  );
  /** What the samples were recorded with. A file that doesn't tell is taken to come from the connected instrument. */
  const recordedWith = computed(() =>
    file.hasStringConfig.value ? file.fileSettings.value : compassThen.value,
  );

  const usualSource = computed<InitialValueSource>(() => {
    if (file.hasStringConfig.value) return 'From file';
    return wholeCompassNow.value ? 'Instrument' : 'Nominal';
  });
  /** Another one that the user wants for this file, whatever becomes of the link meanwhile. */
  const chosenSource = ref<InitialValueSource>();
  const sourceFieldcalParams = computed({
    get: () => chosenSource.value ?? usualSource.value,
    set: (source) => (chosenSource.value = source === usualSource.value ? undefined : source),
  });
  watch(file.isFileLoaded, () => (chosenSource.value = undefined), { flush: 'sync' });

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
