import { computed, reactive, shallowRef, watch } from 'vue';
import type { FirmwareSupport } from '../../../device';
import {
  isWithinLimit,
  maxVelocityLimitForMode,
  toBottomTrackModeWire,
  type BottomTrackMode,
  type VelocityLimit,
} from '../bottom-track';
import { BoundedNumber } from '../bounded-number';
import { maximumFrequencyForRange } from '../range-frequency';
import { createFields, type FormFields } from '../settings';
import {
  broadBandwidth,
  configurationSettings,
  currentVelocity,
  narrowBandwidth,
  type DataStreamChoice,
} from './configuration-settings';
import { createFormState, type FormElement, type FormState } from './form-state';

type Fields = FormFields<typeof configurationSettings>;
type OptionsOf<Name extends keyof Fields> = readonly Exclude<Fields[Name], ''>[];

const bandwidthTexts = ['Broadband', 'Narrowband'] as const;
export type BandwidthText = (typeof bandwidthTexts)[number];

/** What was last applied to a running mission, or is to be applied to it. */
interface MissionUpdates {
  applyUseWtInIns: boolean;
  applyAhrsType: Fields['ahrsType'];
  updateWtMode: Fields['wtMode'];
  readonly updateCurrentX: BoundedNumber;
  readonly updateCurrentY: BoundedNumber;
  readonly updateCurrentZ: BoundedNumber;
}

interface Choices {
  readonly dataStreamOptions: readonly DataStreamChoice[];
  readonly btModeOptions: readonly BottomTrackMode[];
  readonly btBandwidthOptions: readonly number[];
  readonly btBandwidthReadableOptions: readonly BandwidthText[];
  readonly wtModeOptions: OptionsOf<'wtMode'>;
  readonly ahrsTypeOptions: OptionsOf<'ahrsType'>;
  readonly coordinateSystemOptions: OptionsOf<'coordinateSystem'>;
  readonly adcpCoordinateSystemOptions: OptionsOf<'adcpCoordinateSystem'>;
  readonly adcpModeOptions: OptionsOf<'adcpMode'>;
  readonly fastPressureOptions: OptionsOf<'fastPressureSamplingRate'>;
}

interface Limits {
  /** In m/s, of the bottom track's mode; none where the firmware has no such setting. */
  readonly activeBottomTrackVelocityLimit: VelocityLimit | undefined;
  readonly bottomTrackVelocityIsOutOfRange: boolean;
  /** In Hz, of the mission's range. */
  readonly maximumInternalFrequency: number;
  readonly internalFrequencyIsAboveRangeLimit: boolean;
}

export interface ConfigurationForm extends FormState, Fields, MissionUpdates, Choices, Limits {
  /** Nothing while the tab is not shown. */
  configurationFrom: FormElement | null;
  /** Follows `btBandwidthEnable`; setting it sets that and `btBandwidth`. */
  btBandwidthReadable: BandwidthText;
  setBottomTrackVelocityToLimit(): void;
  setInternalFrequencyToRangeLimit(): void;
}

interface Surroundings {
  isLocked: () => boolean;
  /** Of the mission. */
  range: BoundedNumber;
  supports: () => FirmwareSupport;
  isFirmwareKnown: () => boolean;
}

function createChoices({ supports, isFirmwareKnown }: Surroundings) {
  const { options: allDataStreams } = configurationSettings.imuDataStream;
  return {
    dataStreamOptions: computed(() =>
      isFirmwareKnown() && !supports().supportsAddedDataStreams ? (['On', 'Off'] as const) : allDataStreams,
    ),
    btModeOptions: configurationSettings.btMode.options,
    btBandwidthOptions: configurationSettings.btBandwidth.options,
    btBandwidthReadableOptions: bandwidthTexts,
    wtModeOptions: configurationSettings.wtMode.options,
    ahrsTypeOptions: configurationSettings.ahrsType.options,
    coordinateSystemOptions: configurationSettings.coordinateSystem.options,
    adcpCoordinateSystemOptions: configurationSettings.adcpCoordinateSystem.options,
    adcpModeOptions: configurationSettings.adcpMode.options,
    fastPressureOptions: configurationSettings.fastPressureSamplingRate.options,
  };
}

const createMissionUpdates = (): MissionUpdates => ({
  applyUseWtInIns: false,
  applyAhrsType: 'Normal',
  updateWtMode: 'Fixed',
  updateCurrentX: new BoundedNumber(currentVelocity),
  updateCurrentY: new BoundedNumber(currentVelocity),
  updateCurrentZ: new BoundedNumber(currentVelocity),
});

/** The limits of one setting that depend on another: bottom-track velocity on the mode, trigger on the range. */
function createLimits(form: () => ConfigurationForm, { range, supports }: Surroundings) {
  const activeBottomTrackVelocityLimit = computed(() =>
    supports().supportsBottomTrackVelocitySettings
      ? maxVelocityLimitForMode(toBottomTrackModeWire(form().btMode))
      : undefined,
  );
  const maximumInternalFrequency = computed(() => maximumFrequencyForRange(range.value));
  return {
    activeBottomTrackVelocityLimit,
    bottomTrackVelocityIsOutOfRange: computed(() => {
      const limit = activeBottomTrackVelocityLimit.value;
      return limit !== undefined && !isWithinLimit(form().btMaxVelocity.value, limit);
    }),
    setBottomTrackVelocityToLimit() {
      const limit = activeBottomTrackVelocityLimit.value;
      if (!limit) return;
      const { btMaxVelocity } = form();
      const velocity = Number.isFinite(btMaxVelocity.value) ? btMaxVelocity.value : limit.min;
      btMaxVelocity.value = Math.min(Math.max(velocity, limit.min), limit.max);
      form().formChanged = true;
    },
    maximumInternalFrequency,
    internalFrequencyIsAboveRangeLimit: computed(
      () => form().internalFrequency.value > maximumInternalFrequency.value,
    ),
    setInternalFrequencyToRangeLimit() {
      form().internalFrequency.value = maximumInternalFrequency.value;
      form().formChanged = true;
    },
  };
}

function keepLimitsInStep(form: ConfigurationForm, { supports }: Surroundings): void {
  const atOnce = { immediate: true, flush: 'sync' } as const;
  watch(
    () => [supports().supportsBottomTrackVelocitySettings, form.activeBottomTrackVelocityLimit] as const,
    ([isSupported, limit]) => {
      form.btMaxVelocity.min = limit?.min;
      form.btMaxVelocity.max = limit?.max;
      form.btWaterTrackFomThreshold.min = isSupported ? 0.01 : 0.1;
      form.btWaterTrackFomThreshold.max = isSupported ? 5 : 0.1;
    },
    atOnce,
  );
  watch(
    () => form.maximumInternalFrequency,
    (maximum) => void (form.internalFrequency.max = maximum),
    atOnce,
  );
}

export function createConfigurationForm(surroundings: Surroundings): ConfigurationForm {
  const btBandwidthReadable = computed<BandwidthText>({
    get: () => (form.btBandwidthEnable ? 'Narrowband' : 'Broadband'),
    set(text) {
      form.btBandwidthEnable = text === 'Narrowband';
      form.btBandwidth = form.btBandwidthEnable ? narrowBandwidth : broadBandwidth;
    },
  });
  const form: ConfigurationForm = reactive({
    ...createFormState(surroundings.isLocked),
    ...createFields(configurationSettings),
    ...createMissionUpdates(),
    ...createChoices(surroundings),
    ...createLimits(() => form, surroundings),
    configurationFrom: shallowRef(null),
    btBandwidthReadable,
  }) as unknown as ConfigurationForm;
  keepLimitsInStep(form, surroundings);
  return form;
}
