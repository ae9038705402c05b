import type { CommandDefinition, CommandTable, CommandType, ParameterDefinition } from '../../types';
import { documentCommands, type EntryTexts, type ParameterTexts } from '../document-commands';
import type { CommandDoc, CommandDocCommand } from '../types';
import { commonParameters } from './common-parameters';
import type { FamilyEntryTexts } from './texts';

/**
 * Returns the documentation of a family's command table, in the order of the table. A missing entry is a type error.
 */
export function documentFamily<Table extends CommandTable>(
  table: Table,
  texts: { readonly [Id in keyof Table]: FamilyEntryTexts },
): CommandDoc[] {
  const documented: Record<string, CommandDefinition> = {};
  const complete: Record<string, EntryTexts> = {};
  for (const [id, definition] of Object.entries(table)) {
    const { omitted = [], ...written } = texts[id];
    const parameters = definition.parameters.filter(({ argument }) => !omitted.includes(argument));
    documented[id] = { ...definition, parameters };
    complete[id] = {
      ...written,
      commands: completeCommands(definition, written),
      parameters: completeParameters(parameters, written),
    };
  }
  return documentCommands(documented, complete);
}

const verbs: Partial<Record<CommandType, string>> = {
  SETSPECIFIED: 'Set',
  GETSPECIFIED: 'Get',
  LIST: 'Get',
  GETSPECIFIEDLIMIT: 'Get the limits of',
};

function completeCommands({ subCommands }: CommandDefinition, { docName, commands = {} }: FamilyEntryTexts) {
  const texts: Record<string, Partial<CommandDocCommand>> = {};
  for (const { command, commandType } of subCommands) {
    texts[command] = {
      description: [subCommands.length > 1 ? `${verbs[commandType]} ${withinSentence(docName)}` : docName],
      // LIST commands read settings, so they come after the command that sets them.
      ...(commandType === 'LIST' && { sortIndex: 20 }),
      ...commands[command],
    };
  }
  return texts;
}

function completeParameters(
  parameters: readonly ParameterDefinition[],
  { parameters: written = {} }: FamilyEntryTexts,
) {
  const texts: Record<string, ParameterTexts> = {};
  for (const parameter of parameters) {
    texts[parameter.argument] = written[parameter.argument] ?? textsByName(parameter);
  }
  return texts;
}

/** Parameters with the same name can accept any number in one command and only some values in another. */
function textsByName({ apiName, type }: ParameterDefinition): ParameterTexts {
  const known = commonParameters[apiName] ?? labelOf(apiName);
  if (type === 'number' || typeof known === 'string') return known;
  const { type: _, ...texts } = known;
  return texts;
}

/** An abbreviation keeps its capitals. */
const withinSentence = (name: string) =>
  /^[A-Z][a-z]/.test(name) ? name[0].toLowerCase() + name.slice(1) : name;

/** `samplingFrequencyPing1` -> "Sampling frequency ping 1" */
function labelOf(apiName: string): string {
  const words = apiName.match(/^[a-z]\w?\d*$|[A-Z]?[a-z]+|[A-Z]+(?![a-z])|\d+/g) ?? [apiName];
  const label = words.map(withinSentence).join(' ').replace(/^num /, 'number of ');
  return label[0].toUpperCase() + label.slice(1);
}
