import type { CommandTable } from '../types';

/** Returns the named entries of a table, without copying them, in the order of `names`. */
export function pickEntries<Table extends CommandTable, Key extends keyof Table & string>(
  table: Table,
  keys: readonly Key[],
): Pick<Table, Key> {
  return Object.fromEntries(keys.map((key) => [key, table[key]])) as Pick<Table, Key>;
}
