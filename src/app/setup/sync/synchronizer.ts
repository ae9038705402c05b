import { computed, nextTick, ref, type Ref } from 'vue';
import { genericLog, LogMap } from '../../../core';
import { useInstrumentStore } from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import { setupTabs, type SetupTab } from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { createCommunicationSetup } from './communication-setup';
import { createConfigurationSetup } from './configuration-setup';
import { createMissionSetup } from './mission-setup';
import { reportInvalidForm, requireInstrument, sendCommands, type SetupCommand } from './tab-setup';

type SetupRunResult =
  { success: true } | { success: false; failedTab: SetupTab; failure: 'validation-error' | 'command-error' };

function activeLast(tabs: readonly SetupTab[], active: SetupTab): SetupTab[] {
  return [...tabs.filter((tab) => tab !== active), ...tabs.filter((tab) => tab === active)];
}

/** Tab by tab, the active one last; a new network address may end the link, so it is last of all. */
export function orderSetupCommands(commands: readonly SetupCommand[], active: SetupTab): SetupCommand[] {
  const byTab = activeLast(setupTabs, active).flatMap((tab) =>
    commands.filter((command) => command.tab === tab),
  );
  return [...byTab.filter(({ key }) => key !== 'ethernet'), ...byTab.filter(({ key }) => key === 'ethernet')];
}

function createTabs() {
  return {
    mission: createMissionSetup(),
    configuration: createConfigurationSetup(),
    communication: createCommunicationSetup(),
  };
}
type Tabs = ReturnType<typeof createTabs>;

const hasChanges = (tabs: Tabs) => setupTabs.some((tab) => tabs[tab].getChangedCommandKeys().length > 0);

/** Whether a form differs from what the instrument holds and has saved. */
export function createUnsavedSetupChanges() {
  const tabs = createTabs();
  return { hasUnsavedSetupChanges: computed(() => hasChanges(tabs)) };
}

/** Fills the setup's forms from the instrument, and sends what was changed in them. */
export function createSetupSynchronizer(activeTab: Ref<SetupTab> = ref('mission')) {
  const store = useSetupStore();
  const tabs = createTabs();

  async function show(tab: SetupTab): Promise<void> {
    activeTab.value = tab;
    await nextTick();
  }

  /** The tab whose form has errors. A form can only be checked while it is on the screen. */
  async function findInvalidTab(
    changed: readonly SetupTab[],
    start: SetupTab,
  ): Promise<SetupTab | undefined> {
    for (const tab of activeLast(changed, start)) {
      await show(tab);
      if (!(await tabs[tab].validate())) return tab;
    }
    return undefined;
  }

  async function send(commands: readonly SetupCommand[], start: SetupTab): Promise<SetupRunResult> {
    const changed = setupTabs.filter((tab) => commands.some((command) => command.tab === tab));
    let current: SetupCommand | undefined;
    for (const tab of changed) Object.assign(tabs[tab].form, { syncError: false, isSyncing: true });
    try {
      await sendCommands(commands, undefined, (command) => (current = command));
      const sent = commands.map(({ key }) => key);
      if (await tabs.configuration.refreshBottomTrack(sent)) tabs.mission.hydrateFromInstrument();
      for (const tab of changed) tabs[tab].acknowledgeCommands(sent);
      void genericLog('Setup settings updated', {
        level: 'INFO',
        code: LogMap.COMMAND_OK,
        notifyUser: true,
      });
      await show(start);
      return { success: true };
    } catch (error) {
      const failedTab = (current ?? commands.at(-1))?.tab ?? start;
      tabs[failedTab].form.syncError = true;
      const message = current ? `Failed to set ${current.key} settings` : 'Failed to store Setup settings';
      await reportCommandFailure(error, message);
      await show(failedTab);
      return { success: false, failedTab, failure: 'command-error' };
    } finally {
      for (const tab of changed) tabs[tab].form.isSyncing = false;
    }
  }

  async function run(start: SetupTab): Promise<SetupRunResult> {
    const commands = orderSetupCommands(
      setupTabs.flatMap((tab) => tabs[tab].getChangedCommands()),
      start,
    );
    const changed = setupTabs.filter((tab) => commands.some((command) => command.tab === tab));
    const invalidTab = await findInvalidTab(changed, start);
    if (!invalidTab) return send(commands, start);
    reportInvalidForm(invalidTab);
    return { success: false, failedTab: invalidTab, failure: 'validation-error' };
  }

  return {
    ...tabs,
    hasUnsavedSetupChanges: computed(() => hasChanges(tabs)),

    /** Replaces everything in the forms. False when a tab's settings are missing, or while some are being sent. */
    hydrateSetupStores(): boolean {
      const instrument = useInstrumentStore().instrument;
      if (!instrument || store.isBusy) return false;
      store.beginHydration(instrument);
      return setupTabs.map((tab) => tabs[tab].hydrateFromInstrument()).every(Boolean);
    },

    /** Sends the changes of all tabs. Nothing while such work is under way already. */
    async setChangedSetupForms(start: SetupTab): Promise<SetupRunResult | undefined> {
      requireInstrument();
      return store.whileBusy(() => run(start));
    },
  };
}
