import type { CommandTable } from '../types';

/** Several families share the same entry objects, so these must never change. */
export function freezeTable<Table extends CommandTable>(table: Table): Table {
  deepFreeze(table);
  return table;
}

function deepFreeze(value: object): void {
  if (Object.isFrozen(value)) return;
  Object.freeze(value);
  for (const part of Object.values(value)) {
    if (typeof part === 'object' && part !== null) deepFreeze(part as object);
  }
}
