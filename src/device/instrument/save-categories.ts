import { talvaneCommands } from '../../protocol/talvane';
import type { ArgumentOf, SettingsGroupName } from './settings-types';

/** What a SAVE or a SETDEFAULT names. */
export type Categories = ArgumentOf<'saveSettings'>;
export type SaveCategory = Exclude<keyof Categories, 'all'>;

/** What a SAVE has to name to keep the group. */
export function saveCategoryOf(group: SettingsGroupName): SaveCategory {
  if (group === 'ethernet') return 'communication';
  return group === 'mission' || group === 'magnetometerCalibration' ? group : 'config';
}

export function isInCategories(group: string, categories: Categories): boolean {
  const named: Partial<Record<keyof Categories, unknown>> = categories;
  return Boolean(named.all ?? named[saveCategoryOf(group as SettingsGroupName)]);
}

/** As a command line names them: "CONFIG,MISSION". Without a name it means all. */
export function categoriesIn(words: string): Categories {
  const named = talvaneCommands.saveSettings.parameters.filter(({ argument }) => words.includes(argument));
  return named.length > 0 ? Object.fromEntries(named.map(({ apiName }) => [apiName, true])) : { all: true };
}
