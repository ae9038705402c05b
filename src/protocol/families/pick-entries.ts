import type { CommandTable } from '../types';

/** The named entries of a table, the very same objects, in the order of their names. */
export function pickEntries<Table extends CommandTable, Key extends keyof Table & string>(
  table: Table,
  keys: readonly Key[],
): Pick<Table, Key> {
  return Object.fromEntries(keys.map((key) => [key, table[key]])) as Pick<Table, Key>;
}
