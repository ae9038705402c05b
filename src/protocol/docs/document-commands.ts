import type { CommandDefinition, CommandTable, CommandType, ParameterDefinition } from '../types';
import type {
  CommandDoc,
  CommandDocCommand,
  CommandSectionType,
  ParameterDoc,
  Paragraphs,
  ValueDoc,
} from './types';

/**
 * The handwritten texts of one entry. Keywords, names, types, limits and values come from the command table, unless
 * they are given here.
 */
export type EntryTexts<Definition extends CommandDefinition = CommandDefinition> = Omit<
  CommandDoc,
  'id' | 'scope' | 'sectionType' | 'description' | 'commands' | 'parametersDef'
> & {
  readonly section: CommandSectionType;
  /** The default is command mode. */
  readonly scope?: CommandDoc['scope'];
  readonly description: string | Paragraphs;
  readonly commands?: {
    readonly [Keyword in Definition['subCommands'][number]['command']]?: Partial<CommandDocCommand>;
  };
} & ([] extends Definition['parameters']
    ? { readonly parameters?: Readonly<Record<string, ParameterTexts>> }
    : {
        readonly parameters: {
          readonly [Argument in Definition['parameters'][number]['argument']]: ParameterTexts;
        };
      });

/** Often just the label. */
export type ParameterTexts =
  | string
  | (Omit<Partial<ParameterDoc>, 'description'> & {
      readonly description: string | Paragraphs;
      /** What each value means. */
      readonly values?: Readonly<Record<string | number, string | Omit<ValueDoc, 'value'>>>;
    });

/** The texts of a whole command table. A missing entry or parameter is a type error. */
export type TableTexts<Table extends CommandTable> = { readonly [Id in keyof Table]: EntryTexts<Table[Id]> };

/** Returns the documentation of a command table, in the order of the table. */
export function documentCommands<Table extends CommandTable>(
  table: Table,
  texts: TableTexts<Table>,
): CommandDoc[] {
  return Object.entries(table).map(([id, definition]) =>
    documentEntry(id, definition, texts[id] as EntryTexts),
  );
}

function documentEntry(id: string, definition: CommandDefinition, written: EntryTexts): CommandDoc {
  const { section, scope = ['COMMAND'], description, commands = {}, parameters = {}, ...rest } = written;
  const isGroup = definition.subCommands.length > 1;
  return {
    ...rest,
    id,
    scope,
    sectionType: section,
    description: paragraphs(description),
    commands: Object.fromEntries(
      definition.subCommands.map(({ command, apiName, commandType }) => {
        const sortIndex = commandOrder[commandType] ?? 10;
        const text = (isGroup && commandTexts[commandType]) || paragraphs(description);
        return [command, { apiName, commandType, sortIndex, description: text, ...commands[command] }];
      }),
    ),
    ...(definition.parameters.length > 0 && {
      parametersDef: Object.fromEntries(
        definition.parameters.map((parameter) => [
          parameter.argument,
          documentParameter(parameter, parameters[parameter.argument]),
        ]),
      ),
    }),
  };
}

const paragraphs = (text: string | Paragraphs): Paragraphs => (typeof text === 'string' ? [text] : text);

const commandOrder: Partial<Record<CommandType, number>> = {
  READ: 20,
  GETSPECIFIED: 20,
  GETSPECIFIEDLIMIT: 30,
};

/** Descriptions of the commands in a group, by type of command. */
const commandTexts: Partial<Record<CommandType, Paragraphs>> = {
  SETSPECIFIED: ['Sets the given values. The others stay unchanged.'],
  GETSPECIFIED: ['Returns the values of the given parameters, or all values.'],
  READ: ['Returns the values.'],
  GETSPECIFIEDLIMIT: ['Returns the limits: which values the instrument accepts.'],
};

function documentParameter(parameter: ParameterDefinition, written: ParameterTexts): ParameterDoc {
  const { apiName, required, limit, values } = parameter;
  const texts = typeof written === 'string' ? { description: written } : written;
  const { description, values: valueTexts = {}, ...rest } = texts;
  return {
    apiName,
    type: documentedType(parameter),
    ...(required && { required }),
    ...(limit && { limit }),
    ...(values && {
      valuesDef: values.map((value) => {
        const text = valueTexts[String(value)];
        return { value, ...(typeof text === 'string' ? { description: text } : text) };
      }),
    }),
    ...rest,
    description: paragraphs(description),
  };
}

/** A number or boolean with a list of allowed values is documented as a choice. */
function documentedType({ type, values }: ParameterDefinition): ParameterDoc['type'] {
  if (values && (type === 'number' || type === 'boolean')) return 'values';
  return type === 'number' ? 'float' : type;
}
