import type { SaveCategory } from '../../../device';
import { setupCommandRoutes, setupTabs, type SetupTab } from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { commandOptions, requireLiveInstrument, type SetupCommand } from './tab-setup';

export function withActiveTabLast(tabs: readonly SetupTab[], active: SetupTab): SetupTab[] {
  return [...tabs.filter((tab) => tab !== active), ...tabs.filter((tab) => tab === active)];
}

/**
 * Orders the commands by tab, the active tab last. Commands that also change the mission come before the mission's own
 * settings, or they would undo them. A new network address can end the connection, so its command is the very last.
 */
export function orderSetupCommands(commands: readonly SetupCommand[], active: SetupTab): SetupCommand[] {
  const byTab = withActiveTabLast(setupTabs, active).flatMap((tab) =>
    commands.filter((command) => command.tab === tab),
  );
  const ordered = [
    ...byTab.filter(({ key }) => key !== 'ethernet'),
    ...byTab.filter(({ key }) => key === 'ethernet'),
  ];
  const mission = ordered.findIndex(({ key }) => key === 'mission');
  const cause = ordered.findIndex(({ changesMission }) => changesMission);
  if (mission >= 0 && cause > mission) ordered.splice(mission, 0, ...ordered.splice(cause, 1));
  return ordered;
}

/** Returns the categories that SAVE has to name after these commands, or undefined if there is nothing to save. */
function saveCategoriesOf(
  commands: readonly Pick<SetupCommand, 'saveCategory'>[],
): Partial<Record<SaveCategory, true>> | undefined {
  const categories = Object.values(setupCommandRoutes).flatMap(({ saveCategory }) =>
    commands.some((command) => command.saveCategory === saveCategory) ? (saveCategory ?? []) : [],
  );
  if (categories.length === 0) return undefined;
  return Object.fromEntries(categories.map((category) => [category, true]));
}

/** Reads the mission's settings again if one of the commands makes the instrument change them. */
export async function readChangedMission(commands: readonly SetupCommand[]): Promise<void> {
  if (!commands.some(({ changesMission }) => changesMission)) return;
  const instrument = requireLiveInstrument();
  const options = commandOptions(useSetupStore().configuration);
  await instrument.confirmSettings('bottomTrack', options);
  await instrument.confirmSettings('mission', options);
}

/**
 * Sends the commands one after the other, then saves what they have changed.
 * @param onStep called with each command before it is prepared or sent, and without an argument before saving
 */
export async function sendCommands(
  commands: readonly SetupCommand[],
  onStep: (command?: SetupCommand) => void,
): Promise<void> {
  for (const command of commands) {
    onStep(command);
    const { key, tab } = command;
    // A command also contains the values that the user has not changed.
    if (key !== 'clock')
      await requireLiveInstrument().confirmSettings(key, commandOptions(useSetupStore()[tab]));
  }
  for (const command of commands) {
    onStep(command);
    await command.execute();
  }
  onStep();
  await readChangedMission(commands);
  const isMissionUnsaved = useSetupStore().isUnsaved('mission');
  const categories = saveCategoriesOf([
    ...commands,
    ...(isMissionUnsaved ? [setupCommandRoutes.mission] : []),
  ]);
  if (categories) await requireLiveInstrument().saveSettings(categories);
}
