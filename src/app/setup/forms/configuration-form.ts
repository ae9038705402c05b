/*
 * Builds one reactive object for the configuration tab out of field values, mission updates,
 * option lists and limits that depend on other settings. The limit helpers get a function that
 * returns the form, because the object does not exist yet while they run. `reactive` unwraps the
 * refs and computed values, so users of the form read plain values. Once the object exists,
 * watchers copy the derived limits into the bounded numbers, while the two set-to-limit methods
 * adjust the values themselves and mark the form as changed.
 */
import { computed, reactive, shallowRef, watch } from 'vue';
import { hasSetting, settingLimits, type FirmwareSupport } from '../../../device';
import {
  isWithinLimit,
  maxVelocityLimitForMode,
  toBottomTrackModeWire,
  type BottomTrackMode,
  type VelocityLimit,
} from '../bottom-track';
import { BoundedNumber } from '../bounded-number';
import { maximumFrequencyForRange } from '../range-frequency';
import { choicesOf, createFields, type FormFields } from '../settings';
import {
  BROAD_BANDWIDTH,
  configurationSettings,
  NARROW_BANDWIDTH,
  type DataStreamChoice,
} from './configuration-settings';
import { createFormState, type FormElement, type FormState } from './form-state';

type Fields = FormFields<typeof configurationSettings>;
/**
 * Removes the empty string from the field's type, so a list of options cannot offer it as a
 * choice.
 */
type OptionsOf<Name extends keyof Fields> = readonly Exclude<Fields[Name], ''>[];

const bandwidthTexts = ['Broadband', 'Narrowband'] as const;
type BandwidthText = (typeof bandwidthTexts)[number];

/** The values that were last applied to a running mission, or will be applied next. */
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
  readonly btBandwidthReadableOptions: readonly BandwidthText[];
  readonly wtModeOptions: OptionsOf<'wtMode'>;
  // Not used yet.
  readonly btBandwidthOptions: readonly number[];
  readonly ahrsTypeOptions: OptionsOf<'ahrsType'>;
  readonly coordinateSystemOptions: OptionsOf<'coordinateSystem'>;
  readonly adcpCoordinateSystemOptions: OptionsOf<'adcpCoordinateSystem'>;
  readonly adcpModeOptions: OptionsOf<'adcpMode'>;
  readonly fastPressureOptions: OptionsOf<'fastPressureSamplingRate'>;
}

interface Limits {
  /** In m/s, for the current bottom-track mode; undefined if the firmware doesn't have this setting. */
  readonly activeBottomTrackVelocityLimit: VelocityLimit | undefined;
  readonly bottomTrackVelocityIsOutOfRange: boolean;
  /** In Hz, for the current range of the mission. */
  readonly maximumInternalFrequency: number;
  readonly internalFrequencyIsAboveRangeLimit: boolean;
}

export interface ConfigurationForm extends FormState, Fields, MissionUpdates, Choices, Limits {
  /** Null while the tab is not shown. */
  configurationFrom: FormElement | null;
  /** Derived from `btBandwidthEnable`. Setting it also sets `btBandwidthEnable` and `btBandwidth`. */
  btBandwidthReadable: BandwidthText;
  setBottomTrackVelocityToLimit(): void;
  setInternalFrequencyToRangeLimit(): void;
}

interface Surroundings {
  isLocked: () => boolean;
  /** The range of the mission. */
  range: BoundedNumber;
  /**
   * A function rather than a value, so that the computed lists and limits ask again whenever they
   * are evaluated and can follow a change of firmware.
   */
  supports: () => FirmwareSupport;
  isFirmwareKnown: () => boolean;
}

/**
 * Until the firmware is known, the form offers every data stream and every bottom-track mode.
 * After that the lists can shrink: without `supportsAddedDataStreams`, 'Command' and 'Data' drop
 * out. The remaining lists are the same for all firmware.
 */
function createChoices({ supports, isFirmwareKnown }: Surroundings) {
  const { options: allDataStreams } = configurationSettings.imuDataStream;
  return {
    dataStreamOptions: computed(() =>
      isFirmwareKnown() && !supports().supportsAddedDataStreams ? (['On', 'Off'] as const) : allDataStreams,
    ),
    btModeOptions: computed(() =>
      isFirmwareKnown()
        ? choicesOf(configurationSettings.btMode, supports())
        : configurationSettings.btMode.options,
    ),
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

/**
 * The texts 'Normal' and 'Fixed' repeat the initial choices of `ahrsType` and `wtMode` in the
 * settings table, so a new initial choice there has to be copied here to keep them equal.
 */
const createMissionUpdates = (): MissionUpdates => ({
  applyUseWtInIns: false,
  applyAhrsType: 'Normal',
  updateWtMode: 'Fixed',
  updateCurrentX: configurationSettings.currentX.initial(),
  updateCurrentY: configurationSettings.currentY.initial(),
  updateCurrentZ: configurationSettings.currentZ.initial(),
});

/** Limits that depend on another setting: the bottom-track velocity on the mode, the trigger frequency on the range. */
function createLimits(form: () => ConfigurationForm, { range, supports }: Surroundings) {
  const activeBottomTrackVelocityLimit = computed(() =>
    hasSetting(supports(), 'bottomTrack', 'maxVelocity')
      ? maxVelocityLimitForMode(toBottomTrackModeWire(form().btMode))
      : undefined,
  );
  // A range of 20 m falls in the row that ends at 21 m and gives 5.5 Hz. A range beyond the last
  // row, or NaN, gives 2 Hz.
  const maximumInternalFrequency = computed(() => maximumFrequencyForRange(range.value));
  return {
    activeBottomTrackVelocityLimit,
    bottomTrackVelocityIsOutOfRange: computed(() => {
      const limit = activeBottomTrackVelocityLimit.value;
      // Without a limit for the mode nothing counts as out of range, and
      // `setBottomTrackVelocityToLimit` likewise does nothing.
      return limit !== undefined && !isWithinLimit(form().btMaxVelocity.value, limit);
    }),
    setBottomTrackVelocityToLimit() {
      const limit = activeBottomTrackVelocityLimit.value;
      if (!limit) return;
      const { btMaxVelocity } = form();
      // A value that is not finite would pass through `Math.min` and `Math.max` as NaN or pick the
      // wrong end, so it is replaced by the minimum first. With limits of 1 and 5, NaN becomes 1
      // and 7 becomes 5.
      const velocity = Number.isFinite(btMaxVelocity.value) ? btMaxVelocity.value : limit.min;
      btMaxVelocity.value = Math.min(Math.max(velocity, limit.min), limit.max);
      form().formChanged = true;
    },
    maximumInternalFrequency,
    internalFrequencyIsAboveRangeLimit: computed(
      () => form().internalFrequency.value > maximumInternalFrequency.value,
    ),
    setInternalFrequencyToRangeLimit() {
      // Assigns the maximum even if the present frequency is lower: at a range of 20 m, 2 Hz is
      // raised to 5.5 Hz.
      form().internalFrequency.value = maximumInternalFrequency.value;
      form().formChanged = true;
    },
  };
}

function keepLimitsInStep(form: ConfigurationForm): void {
  // `immediate` sets the bounds when the form is created, before anything has changed. `sync`
  // updates them within the assignment that changes the mode, range or trigger source, so code
  // that continues right after it does not meet the old bounds.
  const atOnce = { immediate: true, flush: 'sync' } as const;
  // The general limits of the device, used as a fallback when no limit for the mode or the range
  // applies.
  const velocity = settingLimits('bottomTrack', 'maxVelocity');
  const frequency = settingLimits('trigger', 'internalFrequency');
  watch(
    () => form.activeBottomTrackVelocityLimit,
    (limit) => Object.assign(form.btMaxVelocity, limit ?? { min: velocity.min, max: velocity.max }),
    atOnce,
  );
  // With an external trigger source, the frequency can't be edited and doesn't depend on the range.
  watch(
    () => (form.triggerSource === 'Internal' ? form.maximumInternalFrequency : frequency.max),
    (maximum) => void (form.internalFrequency.max = maximum),
    atOnce,
  );
}

export function createConfigurationForm(surroundings: Surroundings): ConfigurationForm {
  // Both accessors refer to `form`, which is declared below. This works because a computed value
  // is evaluated on first use; reading it before `form` is assigned would throw.
  const btBandwidthReadable = computed<BandwidthText>({
    get: () => (form.btBandwidthEnable ? 'Narrowband' : 'Broadband'),
    set(text) {
      form.btBandwidthEnable = text === 'Narrowband';
      // Uses the flag just set, so the flag and the percentage change as a pair: 'Narrowband'
      // gives true and 6.25, 'Broadband' gives false and 25.
      form.btBandwidth = form.btBandwidthEnable ? NARROW_BANDWIDTH : BROAD_BANDWIDTH;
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
  // Has to follow the assignment of `form`, since the immediate watchers evaluate computed limits
  // that call `form()`.
  keepLimitsInStep(form);
  return form;
}
