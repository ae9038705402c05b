import type { newerEntries } from '../../families/newer-entries';
import type { profilerCommandCatalog } from '../../families/catalog';
import type { CommandDefinition } from '../../types';
import type { EntryTexts, ParameterTexts } from '../document-commands';
import type { CommandDocCommand, CommandExample, FirmwareSince, Paragraphs } from '../types';

/** The texts of one entry of a family. Everything else is derived from the names in the command table. */
export type FamilyEntryTexts<Definition extends CommandDefinition = CommandDefinition> = Omit<
  EntryTexts<Definition>,
  'parameters'
> & {
  readonly parameters?: {
    readonly [Argument in Definition['parameters'][number]['argument']]?: ParameterTexts;
  };
  /** Keywords of parameters that are in the command table, but have no function in this family. */
  readonly omitted?: readonly string[];
};

type SharedEntries = typeof profilerCommandCatalog & Pick<typeof newerEntries, 'softwareMetaData'>;

/** Part of the texts that the families share. */
export type SharedTexts = { readonly [Id in keyof SharedEntries]?: FamilyEntryTexts<SharedEntries[Id]> };

/** A command's own line, and examples of it. */
export const command = (
  description: string,
  ...exampleCommand: CommandExample[]
): Partial<CommandDocCommand> => ({
  description: [description],
  ...(exampleCommand.length > 0 && { exampleCommand }),
});

/** A note for an entry whose limits can be read from the instrument. */
export const limitsNote = (keyword: string) => [
  `${keyword} returns the values that this instrument accepts with its current firmware.`,
];

export const anyMode = ['COMMAND', 'CONFIRMATION', 'MEASUREMENT', 'RETRIEVAL'] as const;

/** An example: the line that is sent, and the lines of the reply. */
export const exchange = (line: string, ...reply: string[]): CommandExample => ({ in: line, out: reply });

export const integer = (description: string | Paragraphs, unit?: string) =>
  ({ type: 'integer', description, ...(unit && { unit }) }) as const satisfies ParameterTexts;

export const float = (description: string | Paragraphs, unit?: string) =>
  ({ description, ...(unit && { unit }) }) as const satisfies ParameterTexts;

/** Numbers that are shown by a name: `[name, meaning]`. */
export const named = (
  description: string | Paragraphs,
  values: Readonly<Record<number, readonly [enumValue: string, description: string]>>,
) =>
  ({
    type: 'enum',
    description,
    values: Object.fromEntries(
      Object.entries(values).map(([value, [enumValue, meaning]]) => [
        value,
        { enumValue, description: meaning },
      ]),
    ),
  }) as const satisfies ParameterTexts;

/** Firmware versions as these families number them, one for each line of firmware: 4036.4 is minor version 4 of 4036. */
export const firmware = (...versions: number[]): FirmwareSince[] =>
  versions.map((version) => {
    const [major, minor] = String(version).split('.').map(Number);
    return minor === undefined ? { major } : { major, minor };
  });
