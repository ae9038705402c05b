/*
 * Lists the configuration and saves, restores or resets it by category. GETALL and LISTCFG differ
 * only in the keyword they pass on. The other commands first turn their arguments into categories,
 * so an unknown name throws before any setting changes.
 */
import type { Category } from '../settings-table';
import { OK } from './answer';
import { unknownArgument } from './command-error';
import type { CommandLine } from './command-text';
import type { CommandTable } from './handler';

/** Commands that list, save and restore all settings. */
export const STORAGE: CommandTable = {
  GETALL: (talvane) => ({ lines: talvane.configurationLines('GET') }),
  LISTCFG: (talvane) => ({ lines: talvane.configurationLines('SET') }),
  SAVE: ({ settings }, command) => {
    settings.save(categories(command));
    return OK;
  },
  RESTORE: ({ settings }, command) => {
    settings.restore(categories(command));
    return OK;
  },
  SETDEFAULT: ({ settings }, command) => {
    settings.setDefault(categories(command));
    return OK;
  },
};

/**
 * No argument, or ALL at any place, selects all four categories, and names beside ALL are then not
 * checked. Otherwise the given order is kept.
 */
function categories({ arguments: given }: CommandLine): Category[] {
  const all: Category[] = ['CONFIG', 'COMM', 'MISSION', 'MAGCAL'];
  if (given.length === 0 || given.some(({ name }) => name === 'ALL')) return all;
  return given.map(({ name }) => {
    const category = all.find((known) => known === name);
    if (!category) throw unknownArgument(name);
    return category;
  });
}
