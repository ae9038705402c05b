import { ref, shallowRef } from 'vue';
import { useInstrumentStore, type Instrument } from '../../device';
import { createClockSetting } from './clock-setting';
import type { CommunicationForm } from './forms/communication-form';
import type { ConfigurationForm } from './forms/configuration-form';
import type { MissionForm } from './forms/mission-form';
import type { SettingValues } from './setting-values';
import { settingsKeys, setupCommandRoutes, setupTabs, type SetupTab } from './setup-commands';

interface FillingContext {
  readonly forms: {
    readonly mission: MissionForm;
    readonly configuration: ConfigurationForm;
    readonly communication: CommunicationForm;
  };
  readonly values: SettingValues;
  /** Settings are being checked or sent. */
  isBusy(): boolean;
}

/** Decides when the forms show what the instrument uses, and when what the user has changed in them stays. */
export function createFormFilling({ forms, values, isBusy }: FillingContext) {
  const { mission, configuration, communication } = forms;
  const clock = createClockSetting(mission);
  /** What the forms were last filled from. */
  const source = shallowRef<{ instrument: Instrument; reads: number; serialNumber?: number }>();
  /** While the setup page is open, what the user changed there is kept until it is sent. */
  const isPageOpen = ref(false);

  /** Puts what the instrument uses into the forms, over whatever the user has changed. */
  function dropEdits(tabs: readonly SetupTab[] = setupTabs): void {
    values.showInUse(settingsKeys.filter((key) => tabs.includes(setupCommandRoutes[key].tab)));
    for (const tab of tabs) Object.assign(forms[tab], { formChanged: false, syncError: false });
    if (tabs.includes('mission') && source.value) clock.showClock(source.value.instrument);
  }

  /** What no form can change. */
  function showFacts({ ip }: Instrument): void {
    Object.assign(communication, {
      dhcpIp: ip.ip ?? '',
      dhcpSubnetMask: ip.subnetMask ?? '',
      dhcpGateway: ip.gateway ?? '',
      leaseTime: ip.leaseTime ?? 0,
    });
    // A mission starts from the instrument's own settings, not from edits that were never sent.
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
    isFilled: () => source.value !== undefined,

    /** Brings the forms in step with the instrument, whose settings have been read, sent or saved. */
    followSettings(instrument: Instrument): void {
      const { settingsReads: reads, id } = instrument;
      if (reads === 0) return;
      const before = source.value;
      const isNewLink = before?.instrument !== instrument;
      source.value = { instrument, reads, serialNumber: id.serialNumber };
      values.follow(instrument, isPageOpen.value && isNewLink);
      showFacts(instrument);
      if (!isNewLink && before.reads === reads) return;
      for (const tab of setupTabs) forms[tab].syncError = false;
      if (!clock.isClockEdited()) clock.showClock(instrument);
      if (before && before.serialNumber !== id.serialNumber) dropEdits();
    },

    /** A new visit of the page begins with the instrument's values, but never in the middle of a Set. */
    openPage(): void {
      if (!isPageOpen.value && !isBusy()) dropEdits();
      isPageOpen.value = true;
    },

    /** Who leaves only to connect again goes on with the same visit, and finds what was not sent yet. */
    closePage(): void {
      if (!useInstrumentStore().isInstrumentConnected) return;
      isPageOpen.value = false;
      if (!isBusy()) dropEdits();
    },
  };
}
