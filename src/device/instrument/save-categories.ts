import { talvaneCommands } from '../../protocol/talvane';
import type { ArgumentOf, ConfigName } from './settings-types';

/** The arguments of SAVE and SETDEFAULT. */
export type Categories = ArgumentOf<'saveSettings'>;
export type SaveCategory = Exclude<keyof Categories, 'all'>;

/** Returns the category that SAVE has to name to save the group. */
export function saveCategoryOf(group: ConfigName): SaveCategory {
  if (group === 'ethernet') return 'communication';
  return group === 'mission' || group === 'magnetometerCalibration' ? group : 'config';
}

export function isInCategories(group: string, categories: Categories): boolean {
  const named: Partial<Record<keyof Categories, unknown>> = categories;
  return Boolean(named.all ?? named[saveCategoryOf(group as ConfigName)]);
}

/** Parses the categories of a command line, such as "CONFIG,MISSION". An empty text means all. */
export function categoriesIn(words: string): Categories {
  const named = talvaneCommands.saveSettings.parameters.filter(({ argument }) => words.includes(argument));
  return named.length > 0 ? Object.fromEntries(named.map(({ apiName }) => [apiName, true])) : { all: true };
}
