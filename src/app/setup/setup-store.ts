import { defineStore } from 'pinia';
import { computed, ref } from 'vue';
import {
  getFirmwareSupport,
  hasSetting,
  hasSettingsGroup,
  namesOf,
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
  setupCommandRoutes,
  setupTabs,
  type ConfigurationKey,
  type ParameterPath,
  type SettingsKey,
  type SetupCommandKey,
  type SetupTab,
} from './setup-commands';

/** The instrument's setup: the three forms, and their differences from the settings in use and the saved settings. */
export const useSetupStore = defineStore('setupStore', () => {
  const instrumentStore = useInstrumentStore();
  const app = useAppStore();
  /** Keeps the last known version, so that a lost connection doesn't change the forms. */
  const firmware = computed<FirmwareVersion | null>((previous = null) => {
    const { instrument, fwVersion } = instrumentStore;
    return instrument || fwVersion ? fwVersion : previous;
  });
  const supports = computed(() => getFirmwareSupport(firmware.value));

  /** The setup is validating, sending, resetting or reading settings, or waiting to do so. The forms are locked. */
  const isBusy = ref(false);
  const isOwnTurn = ref(false);
  /** Other code is reading or sending settings, for example after a measurement. */
  const isBusyElsewhere = computed(() => instrumentStore.isQueueBusy && !isOwnTurn.value);

  /** The forms are locked while settings are sent or read. */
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

  const takesPart = (key: SettingsKey) =>
    hasSettingsGroup(supports.value, key) && (!sectionOf(key).isAdvanced || app.showAdvanced);

  /** The user has changed settings on these tabs that "Set" would send. */
  const hasUnsentEdits = (tabs: readonly SetupTab[] = setupTabs): boolean => {
    const keys = settingsKeys.filter((key) => tabs.includes(setupCommandRoutes[key].tab));
    return (
      instrumentStore.hasLiveInstrument &&
      ((tabs.includes('mission') && filling.isClockEdited()) ||
        keys.some((key) => takesPart(key) && values.isEdited(key)))
    );
  };

  const filling = createFormFilling({
    forms,
    values,
    isBusy: () => isBusy.value,
    hasUnsentEdits,
  });

  /** Queues the work and locks the forms until it has ended. Does nothing if the setup is already busy. */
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

  /**
   * Sends settings with `send`, which throws or returns undefined after a failure. On a serial line, the instrument may then be
   * using wrong values, and the form doesn't take them over. If the instrument has refused them, its settings are still known.
   */
  async function whileSending<Result>(key: SettingsKey, send: () => Promise<Result>): Promise<Result> {
    const readGroup = () => instrumentStore.instrument?.config[namesOf(key).config];
    const before = readGroup();
    const wasUncertain = values.isUncertain(key);
    values.setUncertain(key, instrumentStore.connectionType === 'UART');
    let result: Result | undefined;
    try {
      return (result = await send());
    } finally {
      if (result !== undefined) values.setUncertain(key, false);
      else if (readGroup() === before) values.setUncertain(key, wasUncertain);
    }
  }

  /** Only updated while the queue is empty: during other work, some settings are unknown for a moment. */
  const unreadable = computed((previous?: ReadonlySet<SetupCommandKey>): ReadonlySet<SetupCommandKey> => {
    if (previous && instrumentStore.isQueueBusy) return previous;
    if (!filling.isFilled.value) return new Set();
    const { instrument, hasLiveInstrument } = instrumentStore;
    const isRead = hasLiveInstrument && instrument && instrument.settingsReads > 0;
    const isClockUnknown = isRead && instrument.config.clockAsString === undefined;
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
    hasUnsentEdits,
    ...filling,
    payloadToSend: values.payloadToSend,
    whileSending,
    isMemberChanged: values.isMemberChanged,
    isUnsaved: values.isUnsaved,
    /** @param shownTab the tab on which the user would press "Set" */
    isCommandChanged: (key: SetupCommandKey, shownTab: SetupTab) =>
      key === 'clock' ? filling.isClockChanged(shownTab === 'mission') : values.isSettingsChanged(key),
    showInUse: values.showInUse,
    fillCount: values.fillCount,
    supports,
    /** The last known value of the running mission; undefined while the instrument's settings are unknown. */
    insUsesWaterTrack: computed(() => {
      const { useWaterTrack } = instrumentStore.instrument?.config.nav ?? {};
      if (useWaterTrack === undefined) return undefined;
      return instrumentStore.isStreaming ? configuration.applyUseWtInIns : useWaterTrack !== 'OFF';
    }),
    /** Whether the instrument has the section and the application shows it. */
    takesPart,
    /** Whether the instrument has this parameter. */
    hasParameter(path: ParameterPath): boolean {
      const [key, member] = partsOf(path);
      return takesPart(key) && hasSetting(supports.value, key, member);
    },
    /** The section must stay visible even if it is not in use: an error in a hidden field would block every "Set". */
    needsFields: (key: ConfigurationKey) => needsFields(configurationSettings, key, configuration),
    /** The section could not be read. Its fields are locked, since edits could not be sent. The clock can still be set. */
    isUnreadable: (key: SetupCommandKey) => unreadable.value.has(key),
  };
});

export type SetupStore = ReturnType<typeof useSetupStore>;
