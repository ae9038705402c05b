import type { CommandDoc } from './types';

export * from './types';
export * from './document-commands';

/** By instrument type. A table is loaded when it is first asked for. */
const tables = new Map<string, () => Promise<readonly CommandDoc[]>>([
  ['talvane', async () => (await import('./talvane')).talvaneCommandDocs],
]);

/** The documentation of an instrument's commands; nothing for a type that has none. */
export async function commandDocsForType(type: string): Promise<readonly CommandDoc[] | undefined> {
  return tables.get(type)?.();
}
