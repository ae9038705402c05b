import type { CommandDefinition } from '../../protocol';
import { talvaneCommands } from '../../protocol/talvane';
import { effectOfCommand, parseCommandLine } from '../text/command-effects';
import { categoriesIn, isInCategories, type Categories } from './save-categories';
import { membersIn, savedByStart, type Members } from './saved-settings';
import { groupOf, namesOf, settingsGroupKeys } from './settings-groups';
import { configNameFor } from './settings-operations';
import type { InstrumentConfig } from './settings-types';

// The effects of a typed command line, with or without an NMEA frame.

export const erasesRecorder = (line: string): boolean => parseCommandLine(line).keyword === 'FORMAT';

/** Returns the categories that a line such as "SAVE,CONFIG" saves. */
export function savedByLine(line: string): Categories {
  const { keyword, words } = parseCommandLine(line);
  if (keyword === 'START') return savedByStart;
  return keyword === 'SAVE' ? categoriesIn(words) : {};
}

export const isRestartLine = (line: string): boolean => effectOfCommand(line) === 'restart';

/**
 * Commands that write firmware or the upload buffer, reach the Doppler unit directly (CTRL can turn it off), test the
 * memory, or clear logs: on the network, the instrument then restarts.
 */
const interruptingCommands = new Set([
  ...['UPLOAD', 'FWUPDATE', 'FWCONFIRM', 'FWPEND', 'DVLUPDATE'],
  ...['DVL_BOOT_MODE_ENABLE', 'DVL_BOOT_MODE_DISABLE', 'TRANSP_MODE_EN', 'CTRL', 'TEST'],
  ...['CLEARASSERT', 'CLEARSYSLOG'],
]);

/** Whether the line interrupts other work, or keeps the instrument busy for minutes. */
export function breaksOffWork(line: string): boolean {
  const effect = effectOfCommand(line);
  const isInterrupting = interruptingCommands.has(parseCommandLine(line).keyword);
  return isInterrupting || erasesRecorder(line) || effect === 'restart' || typeof effect === 'object';
}

/** Returns the settings that a line such as "SETAHRS,FREQ=5" changes. RESTORE changes none, since it sets saved values. */
export function changedByLine(line: string, inUse: InstrumentConfig): Members {
  const { keyword, words } = parseCommandLine(line);
  if (keyword === 'SETDEFAULT') return membersIn(categoriesIn(words), inUse);
  if (!keyword.startsWith('SET')) return {};
  for (const { subCommands, parameters } of Object.values<CommandDefinition>(talvaneCommands)) {
    const apiName = subCommands.find(({ command }) => command === keyword)?.apiName;
    if (!apiName) continue;
    const named = parameters.filter(({ argument }) => words.includes(`,${argument}=`));
    const members = (named.length > 0 ? named : parameters).map((parameter) => parameter.apiName);
    const group = settingsGroupKeys.find((key) => namesOf(key).setCommand === apiName);
    const settings = Object.fromEntries(members.map((member) => [member, null])); // null stands for any new value
    return { ...(group && groupOf(group).changesToo?.(settings, inUse)), [configNameFor(apiName)]: members };
  }
  return {};
}

/** All groups that SAVE can save. The clock, for example, needs no SAVE. */
const savedGroups = new Set<string>(settingsGroupKeys.map((key) => namesOf(key).config));

/** Whether these lines change settings after the last line that saves them. A restart discards such changes. */
export function leavesUnsavedSettings(lines: readonly string[], inUse: InstrumentConfig): boolean {
  let unsaved: string[] = [];
  for (const line of lines) {
    const saved = savedByLine(line);
    const changed = Object.keys(changedByLine(line, inUse)).filter((group) => savedGroups.has(group));
    unsaved = isRestartLine(line)
      ? []
      : [...unsaved.filter((group) => !isInCategories(group, saved)), ...changed];
  }
  return unsaved.length > 0;
}
