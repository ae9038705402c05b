import type { CommandDefinition } from '../../protocol';
import { talvaneCommands } from '../../protocol/talvane';
import { effectOfCommand, parseCommandLine } from '../activity/command-effects';
import type { InstrumentConfig } from '../types';
import { categoriesIn, type Categories } from './save-categories';
import { membersIn, savedByStart, type Members } from './saved-settings';
import { groupNames, groupOf } from './settings-groups';
import { settingsKey } from './settings-operations';

// What a command line does, as somebody has written it, framed or not.

export const erasesRecorder = (line: string): boolean => parseCommandLine(line).keyword === 'FORMAT';

/** As in "SAVE,CONFIG". */
export function savedByLine(line: string): Categories {
  const { keyword, words } = parseCommandLine(line);
  if (keyword === 'START') return savedByStart;
  return keyword === 'SAVE' ? categoriesIn(words) : {};
}

export const isRestartLine = (line: string): boolean => effectOfCommand(line) === 'restart';

/** The instrument begins to measure, restarts, or is busy for minutes: whatever else it does breaks off. */
export function breaksOffWork(line: string): boolean {
  const effect = effectOfCommand(line);
  return erasesRecorder(line) || effect === 'restart' || typeof effect === 'object';
}

/** As in "SETAHRS,FREQ=5". What RESTORE changes is as it was saved. */
export function changedByLine(line: string, inUse: InstrumentConfig): Members {
  const { keyword, words } = parseCommandLine(line);
  if (keyword === 'SETDEFAULT') return membersIn(categoriesIn(words), inUse);
  if (!keyword.startsWith('SET')) return {};
  for (const { subCommands, parameters } of Object.values<CommandDefinition>(talvaneCommands)) {
    const apiName = subCommands.find(({ command }) => command === keyword)?.apiName;
    if (!apiName) continue;
    const named = parameters.filter(({ argument }) => words.includes(`,${argument}=`));
    const members = (named.length > 0 ? named : parameters).map((parameter) => parameter.apiName);
    const group = groupNames.find((name) => `set${groupOf(name).command ?? name}` === apiName);
    const settings = Object.fromEntries(members.map((member) => [member, null])); // some new value
    return { ...(group && groupOf(group).changesToo?.(settings, inUse)), [settingsKey(apiName)]: members };
  }
  return {};
}
