import type { CommandDoc } from './types';

export * from './types';
export * from './document-commands';

/** Documentation by instrument type. Each table is loaded when it is first requested. */
const tables = new Map<string, () => Promise<readonly CommandDoc[]>>([
  ['talvane', async () => (await import('./talvane')).talvaneCommandDocs],
  ['quellaro2', async () => (await import('./families/quellaro2')).quellaro2CommandDocs],
  ['halvestra', async () => (await import('./families/halvestra')).halvestraCommandDocs],
  ['dvl', async () => (await import('./families/dvl')).dvlCommandDocs],
  ['uvra2', async () => (await import('./families/uvra2')).uvra2CommandDocs],
  ['ambrelo2D', async () => (await import('./families/ambrelo2d')).ambrelo2DCommandDocs],
]);

/** Returns the documentation of an instrument's commands, or undefined if there is none for this type. */
export async function commandDocsForType(type: string): Promise<readonly CommandDoc[] | undefined> {
  return tables.get(type)?.();
}
