/*
 * Turns a click in the command tree and the values of a form into a command line. Selecting a
 * command fills the parameter values with their initial state, and each later input goes through
 * `updateCommand`. Both write to one shared object, from which the line is computed again. The
 * documentation decides what is shown, while the protocol's function of the same `apiName` builds
 * the line and refuses bad values.
 */
import { computed, ref, shallowRef } from 'vue';
import type { Instrument } from '../../../device';
import type { CommandFunction } from '../../../protocol';
import { commandDocsForType, type CommandDoc, type ParameterDoc } from '../../../protocol/docs';
import { buildCommandTree, isPublicCommand, type CommandNode } from './command-tree';
import { asksForValues, toProtocolValue, initialValue, takesValues } from './parameter-values';

/** Shown in place of a command that the protocol refuses to build. */
export const INVALID_COMMAND = 'INVALID COMMAND PARAMETERS';

/** Removes restricted parameters. */
function withoutRestricted(entry: CommandDoc): CommandDoc {
  const shown = Object.entries(entry.parametersDef ?? {}).filter(([, parameter]) =>
    isPublicCommand(parameter),
  );
  // Returns a copy, because the original entry must keep its hidden parameters: `commandArgument`
  // counts them.
  return entry.parametersDef ? { ...entry, parametersDef: Object.fromEntries(shown) } : entry;
}

/**
 * Only descriptions with several parts become footnotes: ['Range', 'in metres'] gives '* Range in
 * metres'. Restricted parameters have none, even for users with full access.
 */
function footnotesOf(entry: CommandDoc): string[] {
  return Object.values(entry.parametersDef ?? {})
    .filter((parameter) => isPublicCommand(parameter) && parameter.description.length > 1)
    .map(({ description }) => `* ${description.join(' ')}`);
}

interface Options {
  instrument: Pick<Instrument, 'type' | 'protocol'> | null;
  /** Hides restricted commands and parameters. */
  restrictAccess: boolean;
}

/** Builds command lines from the selected command and its parameters. The instrument's protocol validates them. */
export async function createCommandBuilder({ instrument, restrictAccess }: Options) {
  // Without an instrument this is an empty list, which leads to an empty tree.
  const docs = (instrument && (await commandDocsForType(instrument.type))) ?? [];
  const commandFunctions = (instrument?.protocol ?? {}) as Readonly<Record<string, CommandFunction>>;

  const expandedNodes = ref<string[]>([]);
  const selectedNode = shallowRef<CommandNode>();
  /** The values by the protocol's parameter names. The command contains only the parameters that are in this object. */
  const parameterValues = shallowRef<Readonly<Record<string, unknown>>>({});

  const selectedDef = computed(() => {
    const entry = selectedNode.value?.entry;
    return entry && restrictAccess ? withoutRestricted(entry) : entry;
  });
  const selectedSubCommand = computed(() => selectedNode.value?.command);
  const parameters = computed<readonly ParameterDoc[]>(() =>
    Object.values(selectedDef.value?.parametersDef ?? {}),
  );
  // Also true while no command is selected, which is why `hasParameters` can read the command
  // without a check.
  const isSetCommand = computed(() => {
    const command = selectedSubCommand.value;
    return !command || takesValues(command.commandType);
  });
  const hasParameters = computed(
    () => isSetCommand.value || asksForValues(selectedSubCommand.value!.commandType),
  );

  /** A command with a single parameter is built from the value alone. Hidden parameters count too. */
  function commandArgument({ parametersDef = {} }: CommandDoc): unknown {
    // With { mode: 1 } held, an entry with one parameter passes 1, and an entry with two passes
    // the whole object.
    const all = Object.values(parametersDef);
    if (all.length === 0 || !hasParameters.value) return undefined;
    return all.length === 1 ? parameterValues.value[all[0].apiName] : parameterValues.value;
  }

  const commandString = computed(() => {
    const { entry, command } = selectedNode.value ?? {};
    if (!entry || !command) return '';
    try {
      // The protocol throws for values it refuses, which the catch turns into a text for the user.
      // A command can also be built as bytes, which are decoded for display.
      const built = commandFunctions[command.apiName](commandArgument(entry)).commandString;
      return typeof built === 'string' ? built : new TextDecoder().decode(built);
    } catch {
      return INVALID_COMMAND;
    }
  });

  function hold(parameter: ParameterDoc, value: unknown): void {
    // The object is replaced and not changed, because a shallow ref notices only a new value.
    const { [parameter.apiName]: _, ...others } = parameterValues.value;
    // A query holds just whether the parameter is asked for, so its value is reduced to true or
    // false.
    const held = isSetCommand.value ? toProtocolValue(parameter, value) : Boolean(value);
    // Undefined means that the parameter is left out of the command. False and 0 are held.
    parameterValues.value = held === undefined ? others : { ...others, [parameter.apiName]: held };
  }

  function updateCommand(apiName: string, value: unknown): void {
    // Searches the shown parameters only, so a hidden one is refused like an unknown name.
    const parameter = parameters.value.find((known) => known.apiName === apiName);
    if (!parameter) throw new Error('Invalid parameter name in setParameter');
    hold(parameter, value);
  }

  /** Opens a section or an entry and closes the others. Closes it if it is open. */
  function toggle({ id, entry }: CommandNode): void {
    // The list holds the section at index 0 and its entry at index 1. With ['A'] open, clicking
    // entry 'A:b' gives ['A', 'A:b'], and clicking it again gives ['A'].
    const [section] = id.split(':');
    const isOpen = expandedNodes.value[entry ? 1 : 0] === id;
    if (entry) expandedNodes.value = isOpen ? [section] : [section, id];
    else expandedNodes.value = isOpen ? [] : [id];
  }

  function selectNode(node: CommandNode): void {
    // Must come first, because the parameters and the kind of command used below are computed from
    // the selected node.
    selectedNode.value = node;
    // Values of the previous command must not reach the new one, which may have parameters of the
    // same name.
    parameterValues.value = {};
    if (!node.command) return toggle(node);
    if (!hasParameters.value) return;
    for (const parameter of parameters.value) {
      // A query starts by asking for all shown parameters, and a set command starts with those
      // that have an initial value.
      hold(parameter, isSetCommand.value ? initialValue(parameter) : true);
    }
  }

  return {
    commandList: buildCommandTree(docs, restrictAccess, selectNode),
    expandedNodes,
    selectedNode,
    selectNode,
    selectedDef,
    selectedSubCommand,
    parameters,
    parameterValues,
    updateCommand,
    commandString,
    footnotes: computed(() => (selectedDef.value ? footnotesOf(selectedDef.value) : [])),
    isSetCommand,
    hasParameters,
  };
}

export type CommandBuilder = Awaited<ReturnType<typeof createCommandBuilder>>;
