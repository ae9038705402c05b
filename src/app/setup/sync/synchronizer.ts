import { computed, nextTick, ref, type MaybeRef } from 'vue';
import { genericLog, LogMap, reportFailure } from '../../../core';
import { useInstrumentStore } from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import {
  setupCommandRoutes,
  setupTabs,
  type SettingsKey,
  type SetupCommandKey,
  type SetupTab,
} from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { createCommunicationSetup } from './communication-setup';
import { createConfigurationSetup } from './configuration-setup';
import { createMissionSetup } from './mission-setup';
import { withActiveTabLast, orderSetupCommands, readChangedMission, sendCommands } from './send-commands';
import { requireLiveInstrument, type SetupCommand } from './tab-setup';

const NOT_STORED = 'Failed to store Setup settings';

type SetupRunResult =
  { success: true } | { success: false; failedTab: SetupTab; failure: 'validation-error' | 'command-error' };

/** The end of the connection is reported elsewhere, but not that the user's changes were not sent or saved. */
async function reportUnsent(error: unknown, message: string): Promise<void> {
  if (useInstrumentStore().isInstrumentConnected) return reportCommandFailure(error, message);
  await reportFailure(error, { code: LogMap.COMMAND_ERROR, message, advice: 'The connection has ended.' });
}

/** Returns what has been sent without a visible change on the tab. */
function describeSideEffects(commands: readonly SetupCommand[]): string[] {
  const isSent = (key: SetupCommandKey) => commands.some((command) => command.key === key);
  const sentences = [
    isSent('ethernet') && 'The network settings were among the changes.',
    isSent('clock') && !useSetupStore().isClockEdited() && "The instrument's clock was corrected.",
  ];
  return sentences.filter((sentence) => sentence !== false);
}

/** The instrument changes these settings together with the bottom-track mode, so the user has to check them before a dive. */
function describeRange(): string {
  const { range, blankingDistance } = useSetupStore().mission;
  return `The maximum range is now ${range.value} m, and the blanking distance ${blankingDistance.value} m.`;
}

/** Sends the changes in the setup's forms. */
export function createSetupSynchronizer(shownTab: MaybeRef<SetupTab> = 'mission') {
  const activeTab = ref(shownTab);
  const store = useSetupStore();
  const tabs = {
    mission: createMissionSetup(),
    configuration: createConfigurationSetup(),
    communication: createCommunicationSetup(),
  };

  async function show(tab: SetupTab): Promise<void> {
    activeTab.value = tab;
    await nextTick();
  }

  /** Returns the tab whose form has errors. A form can only be validated while it is on the screen. */
  async function findInvalidTab(
    changed: readonly SetupTab[],
    start: SetupTab,
  ): Promise<SetupTab | undefined> {
    for (const tab of withActiveTabLast(changed, start)) {
      await show(tab);
      if (!(await tabs[tab].validate())) return tab;
    }
    return undefined;
  }

  async function send(commands: readonly SetupCommand[], start: SetupTab): Promise<SetupRunResult> {
    const changed = setupTabs.filter((tab) => commands.some((command) => command.tab === tab));
    const sideEffects = describeSideEffects(commands); // now, since the clock no longer counts as edited when it has been set
    const rangeBefore = describeRange();
    let current: SetupCommand | undefined;
    for (const tab of changed) Object.assign(store[tab], { syncError: false, isSyncing: true });
    try {
      await sendCommands(commands, (command) => (current = command));
      // The forms must show the values that the instrument has accepted, which can be rounded or unchanged.
      store.showInUse(commands.flatMap(({ key }) => (key === 'clock' ? [] : [key as SettingsKey])));
      if (describeRange() !== rangeBefore) sideEffects.push(describeRange());
      void genericLog('Setup settings updated', {
        level: 'INFO',
        code: LogMap.COMMAND_OK,
        notifyUser: true,
        notifyOptions: { caption: sideEffects.join(' ') || undefined },
      });
      await show(start);
      return { success: true };
    } catch (error) {
      const failedTab = (current ?? commands.at(-1))?.tab ?? start;
      store[failedTab].syncError = true;
      await reportUnsent(error, current ? `Failed to set ${current.key} settings` : NOT_STORED);
      // If this fails too, the mission stays locked until it can be read.
      if (current) await readChangedMission(commands).catch(() => {});
      await show(failedTab);
      return { success: false, failedTab, failure: 'command-error' };
    } finally {
      for (const tab of changed) {
        store[tab].isSyncing = false;
        store[tab].formChanged = tabs[tab].getChangedCommandKeys().length > 0;
      }
    }
  }

  async function run(start: SetupTab): Promise<SetupRunResult> {
    const commands = orderSetupCommands(
      setupTabs.flatMap((tab) => tabs[tab].getChangedCommands(start)),
      start,
    );
    const changed = setupTabs.filter((tab) => commands.some((command) => command.tab === tab));
    const invalidTab = await findInvalidTab(changed, start);
    if (!invalidTab) return send(commands, start);
    void reportFailure(`${invalidTab} form contains errors`, { code: LogMap.FORM_HAS_ERRORS });
    return { success: false, failedTab: invalidTab, failure: 'validation-error' };
  }

  /** A form differs from the settings in use, or these differ from the saved settings. */
  const hasUnsavedSetupChanges = computed(() =>
    setupTabs.some((tab) => tabs[tab].getChangedCommandKeys(activeTab.value).length > 0),
  );

  return {
    ...tabs,
    hasUnsavedSetupChanges,

    /** Reads the settings of a card that could not be read before. All edits are kept. */
    readMissing: (commands: readonly SetupCommandKey[]): Promise<void> =>
      tabs[setupCommandRoutes[commands[0]].tab].readMissing(commands),

    /** Sends the changes of all tabs. Does nothing while the setup is busy. */
    async setChangedSetupForms(start: SetupTab): Promise<SetupRunResult | undefined> {
      const instrument = requireLiveInstrument();
      const hadChanges = hasUnsavedSetupChanges.value;
      return store.whileBusy(async () => {
        // A disconnect discards changes that are still waiting for other work.
        const areDiscarded = hadChanges && !hasUnsavedSetupChanges.value && !instrument.hasLink;
        if (!areDiscarded) return run(start);
        await reportUnsent(new Error('The connection ended before the changes were sent'), NOT_STORED);
        return { success: false, failedTab: start, failure: 'command-error' };
      });
    },
  };
}
