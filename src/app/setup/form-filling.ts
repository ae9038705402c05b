import { ref, shallowRef } from 'vue';
import { useInstrumentStore, type Instrument } from '../../device';
import { createClockSetting } from './clock-setting';
import type { CommunicationForm } from './forms/communication-form';
import type { ConfigurationForm } from './forms/configuration-form';
import type { MissionForm } from './forms/mission-form';
import type { SettingValues } from './setting-values';
import { settingsKeys, setupCommandRoutes, setupTabs, type SetupTab } from './setup-commands';
import { reportDiscardedEdits } from './unsent-edits';

interface FillingContext {
  readonly forms: {
    readonly mission: MissionForm;
    readonly configuration: ConfigurationForm;
    readonly communication: CommunicationForm;
  };
  readonly values: SettingValues;
  /** Settings are being checked or sent. */
  isBusy(): boolean;
  /** The user has changed settings without sending them. */
  hasUnsentEdits(): boolean;
}

/** Decides when the forms show the instrument's settings, and when the user's edits are kept. */
export function createFormFilling({ forms, values, isBusy, hasUnsentEdits }: FillingContext) {
  const { mission, configuration, communication } = forms;
  const clock = createClockSetting(mission);
  /** The origin of the values with which the forms were last filled. */
  const source = shallowRef<{ instrument: Instrument; reads: number; serialNumber?: number }>();
  /**
   * The forms show the settings of the connected instrument or, after a lost connection, the last known ones. An instrument that is
   * measuring when it is connected can't be read.
   */
  const isFilled = ref(false);
  /**
   * The setup page is open, so the user's edits are kept until they are sent. After a lost connection, this stays true while the
   * user is on another page to connect again.
   */
  const isPageOpen = ref(false);

  /** Shows the instrument's settings in the forms, and discards the user's edits. */
  function dropEdits(tabs: readonly SetupTab[] = setupTabs): void {
    values.showInUse(settingsKeys.filter((key) => tabs.includes(setupCommandRoutes[key].tab)));
    for (const tab of tabs) Object.assign(forms[tab], { formChanged: false, syncError: false });
    if (tabs.includes('mission') && source.value) clock.showClock(source.value.instrument);
  }

  /**
   * Also notifies the user, who might expect that the changes are used. The start of a measurement has already done so. If the
   * changes are being sent, that work reports its failure.
   */
  function discardEdits(): void {
    if (!useInstrumentStore().isStreaming && !isBusy() && hasUnsentEdits()) reportDiscardedEdits();
    dropEdits();
  }

  /** Discards everything that the user has chosen for this instrument. */
  function discardChoices(): void {
    clock.forgetClockChoice();
    discardEdits();
  }

  /** Shows the values that can't be edited. */
  function showFacts({ ip }: Instrument): void {
    Object.assign(communication, {
      dhcpIp: ip.ip ?? '',
      dhcpSubnetMask: ip.subnetMask ?? '',
      dhcpGateway: ip.gateway ?? '',
      leaseTime: ip.leaseTime ?? 0,
    });
    // A mission starts with the settings in the instrument, not with unsent edits.
    const { ahrsType, useWtInIns, wtMode } = values.inUse.configuration;
    Object.assign(configuration, {
      applyAhrsType: ahrsType,
      applyUseWtInIns: useWtInIns,
      updateWtMode: wtMode,
    });
  }

  return {
    ...clock,
    dropEdits,
    isFilled,

    /** Updates the forms after settings of the instrument were read, sent or saved. */
    followSettings(instrument: Instrument): void {
      const { settingsReads: reads, id } = instrument;
      if (reads === 0) return;
      const before = source.value;
      const isNewLink = before?.instrument !== instrument;
      const isOther = before !== undefined && before.serialNumber !== id.serialNumber;
      source.value = { instrument, reads, serialNumber: id.serialNumber };
      values.follow(instrument, isPageOpen.value && isNewLink && !isOther);
      showFacts(instrument);
      if (!isNewLink && before.reads === reads) return;
      for (const tab of setupTabs) forms[tab].syncError = false;
      if (!clock.isClockEdited()) clock.showClock(instrument);
      if (isOther) {
        for (const key of settingsKeys) values.setUncertain(key, false); // this was about the other instrument
        discardChoices();
      }
      isFilled.value = true;
    },

    /** Called when the user disconnects. The next connection begins with the instrument's own settings. */
    leaveInstrument(): void {
      discardChoices();
      isFilled.value = isPageOpen.value = false;
    },

    /** Shows the instrument's values when the page is opened, but not while settings are being sent. */
    openPage(): void {
      if (!isPageOpen.value && !isBusy()) discardEdits();
      isPageOpen.value = true;
    },

    /** If the user leaves the page only to connect again, unsent edits are kept. */
    closePage(): void {
      if (!useInstrumentStore().isInstrumentConnected) return;
      isPageOpen.value = false;
      if (!isBusy()) discardEdits();
    },
  };
}
