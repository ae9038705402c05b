import { computed, reactive, ref, watch, type Ref } from 'vue';
import type { CalibrationConfig } from '../../calibration';
import { useInstrumentStore } from '../../device';
import { noIron, type FileSettings, type Iron } from './file-settings';
import { ironOfInstrument } from './instrument-iron';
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
  const initialIron = reactive({ Nominal: noIron(), Instrument: noIron(), 'User input': noIron() });

  /** The initial values are those of their source and no copies: what the user edits stays there. */
  const calibrationConfig = computed<CalibrationConfig>(() => {
    const { iron: ironOfFile, rotXY, rotXZ, rotYZ } = file.fileSettings.value;
    const source = sourceFieldcalParams.value;
    const initial: Iron = source === 'From file' ? ironOfFile : initialIron[source];
    return {
      hiInit: initial.hardIron,
      siInit: initial.softIron,
      hiFile: ironOfFile.hardIron,
      siFile: ironOfFile.softIron,
      calibrationMode: calibrationModeOptions.indexOf(selectedCalibrationMode.value),
      calibrationLevel: calibrationLevelOptions.indexOf(selectedCalibrationLevel.value),
      rotXY,
      rotXZ,
      rotYZ,
    };
  });

  watch(
    file.isFileLoaded,
    (isLoaded) => {
      if (isLoaded) sourceFieldcalParams.value = file.hasStringConfig.value ? 'From file' : 'Nominal';
    },
    { flush: 'sync' },
  );

  return {
    selectedCalibrationMode,
    selectedCalibrationLevel,
    sourceFieldcalParams,
    calibrationConfig,

    getCalibrationParametersFromInstrument(): void {
      const { instrument, isInstrumentConnected } = instrumentStore;
      if (!instrument || !isInstrumentConnected) return;
      const iron = ironOfInstrument(instrument);
      if (iron) initialIron.Instrument = iron;
      else tellMissing('No calibration data found in instrument');
    },

    resetSettings(): void {
      selectedCalibrationMode.value = 'Hard iron';
      selectedCalibrationLevel.value = 'Auto';
      sourceFieldcalParams.value = 'From file';
    },
  };
}
