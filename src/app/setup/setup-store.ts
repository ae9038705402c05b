import { defineStore } from 'pinia';
import { computed, ref } from 'vue';
import {
  getFirmwareSupport,
  hasSetting,
  hasSettingsGroup,
  useInstrumentStore,
  type FirmwareVersion,
  type Instrument,
} from '../../device';
import { useAppStore } from '../app-store/app-store';
import { createBaselines } from './baselines';
import { createCommunicationForm, type CommunicationForm } from './forms/communication-form';
import { createConfigurationForm, type ConfigurationForm } from './forms/configuration-form';
import { configurationSettings } from './forms/configuration-settings';
import { createMissionForm, type MissionForm } from './forms/mission-form';
import { needsFields, partsOf, type SettingsGroup } from './settings';
import { sectionOf, type ConfigurationKey, type ParameterPath, type SettingsKey } from './setup-commands';

/** The instrument's setup: the three forms, and how they differ from the instrument. */
export const useSetupStore = defineStore('setupStore', () => {
  const instrumentStore = useInstrumentStore();
  const app = useAppStore();
  const baselines = createBaselines();

  /** A lost link leaves the forms as they were: nothing in them has changed by it. */
  const firmware = computed<FirmwareVersion | null>((previous = null) => {
    const { instrument, fwVersion } = instrumentStore;
    return instrument || fwVersion ? fwVersion : previous;
  });
  const supports = computed(() => getFirmwareSupport(firmware.value));
  /** While one tab's settings are sent or read, no form may change. */
  const isLocked = (): boolean =>
    [mission, configuration, communication].some(({ isSyncing }) => isSyncing) ||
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

  /** What the instrument's object holds of a command's settings, as last read or sent. */
  function heldSettings(key: SettingsKey): SettingsGroup | undefined {
    const groups = instrumentStore.instrument?.config as Readonly<Record<string, SettingsGroup>>;
    return groups?.[sectionOf(key).group ?? key];
  }

  const takesPart = (key: SettingsKey) =>
    hasSettingsGroup(supports.value, key) && (!sectionOf(key).isAdvanced || app.showAdvanced);

  /** Settings are being checked, sent, reset or read: nothing else may change, fill or send the forms. */
  const isBusy = ref(false);
  /** Does one such work at a time, and nothing while another is under way. */
  async function whileBusy<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (isBusy.value) return undefined;
    isBusy.value = true;
    const running = work().finally(() => {
      isBusy.value = false;
    });
    instrumentStore.delayStart(running);
    return running;
  }
  /** While the setup page is open, what the user changed there is kept until it is sent. */
  const isPageOpen = ref(false);
  const isVisitFilled = ref(false);

  const isFilled = ref(false);
  /** Of the instrument that the forms were last filled from. */
  let serialNumber: number | undefined;

  /** Forgets what was known of the instrument's settings; the tabs then fill the forms and set new baselines. */
  function beginHydration({ id }: Pick<Instrument, 'id'>): void {
    baselines.clearBaselines();
    if (id.serialNumber !== serialNumber) baselines.clearUnsaved();
    serialNumber = id.serialNumber;
    isFilled.value = true;
  }

  return {
    mission,
    configuration,
    communication,
    ...baselines,
    beginHydration,
    isBusy,
    whileBusy,
    isPageOpen,
    isVisitFilled,
    /** A new visit of the page begins with the instrument's values, but never in the middle of a Set. */
    openPage() {
      if (!isPageOpen.value) isVisitFilled.value = isBusy.value;
      isPageOpen.value = true;
    },
    /** Who leaves only to connect again goes on with the same visit, and finds what was not sent yet. */
    closePage() {
      if (instrumentStore.isInstrumentConnected) isPageOpen.value = false;
    },
    supports,
    heldSettings,
    /** Of the running mission as it was last told; nothing while the instrument's settings are unknown. */
    insUsesWaterTrack: computed(() => {
      const { useWaterTrack } = heldSettings('nav') ?? {};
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
    /** The section could not be read, so its edits could not be sent: its fields are locked. */
    isUnreadable: (key: SettingsKey) =>
      isFilled.value && takesPart(key) && !baselines.baselines.value.has(key),
  };
});

export type SetupStore = ReturnType<typeof useSetupStore>;
