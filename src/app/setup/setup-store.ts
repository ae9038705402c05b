import { defineStore } from 'pinia';
import { computed, ref } from 'vue';
import {
  getFirmwareSupport,
  hasSetting,
  hasSettingsGroup,
  useInstrumentStore,
  type FirmwareVersion,
} from '../../device';
import { useAppStore } from '../app-store/app-store';
import { createFormFilling } from './form-filling';
import { createCommunicationForm, type CommunicationForm } from './forms/communication-form';
import { createConfigurationForm, type ConfigurationForm } from './forms/configuration-form';
import { configurationSettings } from './forms/configuration-settings';
import { createMissionForm, type MissionForm } from './forms/mission-form';
import { createSettingValues } from './setting-values';
import { needsFields, partsOf } from './settings';
import {
  sectionOf,
  settingsKeys,
  type ConfigurationKey,
  type ParameterPath,
  type SettingsKey,
  type SetupCommandKey,
} from './setup-commands';

/** The instrument's setup: the three forms, and how they differ from what the instrument uses and has saved. */
export const useSetupStore = defineStore('setupStore', () => {
  const instrumentStore = useInstrumentStore();
  const app = useAppStore();
  /** A lost link leaves the forms as they were: nothing in them has changed by it. */
  const firmware = computed<FirmwareVersion | null>((previous = null) => {
    const { instrument, fwVersion } = instrumentStore;
    return instrument || fwVersion ? fwVersion : previous;
  });
  const supports = computed(() => getFirmwareSupport(firmware.value));

  /** Somebody wants to check, send, reset or read settings here: the forms wait for that. */
  const isBusy = ref(false);
  const isOwnTurn = ref(false);
  /** Settings are read or sent elsewhere: after a measurement, for example. */
  const isBusyElsewhere = computed(() => instrumentStore.isQueueBusy && !isOwnTurn.value);

  /** While settings are sent or read, no form may change. */
  const isLocked = (): boolean =>
    [mission, configuration, communication].some(({ isSyncing }) => isSyncing) ||
    isBusyElsewhere.value ||
    instrumentStore.isStreaming === true ||
    instrumentStore.connectionType === 'FILE';

  const mission: MissionForm = createMissionForm(isLocked);
  const configuration: ConfigurationForm = createConfigurationForm({
    isLocked,
    range: mission.range,
    supports: () => supports.value,
    isFirmwareKnown: () => firmware.value !== null,
  });
  const communication: CommunicationForm = createCommunicationForm(isLocked);

  const forms = { mission, configuration, communication };
  const values = createSettingValues(forms, () => supports.value);
  const { isFilled, ...filling } = createFormFilling({ forms, values, isBusy: () => isBusy.value });

  const takesPart = (key: SettingsKey) =>
    hasSettingsGroup(supports.value, key) && (!sectionOf(key).isAdvanced || app.showAdvanced);

  /** Does one such work at a time, when its turn has come, and nothing while another is under way. */
  async function whileBusy<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (isBusy.value) return undefined;
    isBusy.value = true;
    try {
      return await instrumentStore.runInQueue(() => {
        isOwnTurn.value = true;
        return work();
      });
    } finally {
      isOwnTurn.value = isBusy.value = false;
    }
  }

  /** Settled when nobody is at work: in the middle of it, some settings are unknown for a moment. */
  const unreadable = computed((previous?: ReadonlySet<SetupCommandKey>): ReadonlySet<SetupCommandKey> => {
    if (previous && instrumentStore.isQueueBusy) return previous;
    if (!isFilled()) return new Set();
    const { instrument, hasLiveInstrument } = instrumentStore;
    const isClockUnknown = hasLiveInstrument && instrument?.config.clockAsString === undefined;
    const groups = settingsKeys.filter((key) => takesPart(key) && !values.isRead(key));
    return new Set([...groups, ...(isClockUnknown ? (['clock'] as const) : [])]);
  });

  return {
    mission,
    configuration,
    communication,
    isBusy,
    isBusyElsewhere,
    whileBusy,
    ...filling,
    payloadToSend: values.payloadToSend,
    isMemberChanged: values.isMemberChanged,
    isUnsaved: values.isUnsaved,
    isCommandChanged: (key: SetupCommandKey) =>
      key === 'clock' ? filling.isClockChanged() : values.isSettingsChanged(key),
    showInUse: values.showInUse,
    fillCount: values.fillCount,
    supports,
    /** Of the running mission as it was last told; nothing while the instrument's settings are unknown. */
    insUsesWaterTrack: computed(() => {
      const { useWaterTrack } = instrumentStore.instrument?.config.nav ?? {};
      if (useWaterTrack === undefined) return undefined;
      return instrumentStore.isStreaming ? configuration.applyUseWtInIns : useWaterTrack !== 'OFF';
    }),
    /** The instrument has the section and the application shows it. */
    takesPart,
    /** The instrument has the parameter of the section. */
    hasParameter(path: ParameterPath): boolean {
      const [key, member] = partsOf(path);
      return takesPart(key) && hasSetting(supports.value, key, member);
    },
    /** The section has to stay in reach, whether it is in use or not: an error in it would stop every Set. */
    needsFields: (key: ConfigurationKey) => needsFields(configurationSettings, key, configuration),
    /** The section could not be read, so its edits could not be sent: its fields are locked. The clock can be set. */
    isUnreadable: (key: SetupCommandKey) => unreadable.value.has(key),
  };
});

export type SetupStore = ReturnType<typeof useSetupStore>;
