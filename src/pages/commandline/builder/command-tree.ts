import {
  commandSections,
  type CommandAccess,
  type CommandDoc,
  type CommandDocCommand,
} from '../../../protocol/docs';

interface SelectedCommand extends CommandDocCommand {
  /** The keyword of the command in the instrument's language. */
  cliName: string;
}

/** A section, an entry of the documentation or a command. A lower level also has the members of the levels above. */
export interface CommandNode {
  id: string;
  label: string;
  entry?: CommandDoc;
  command?: SelectedCommand;
  children?: CommandNode[];
  selectable: true;
  /** Called when the label is clicked. */
  handler: () => void;
}

export const isPublicCommand = ({ access = 'User' }: { access?: CommandAccess }): boolean =>
  access === 'User';

const bySortIndex = (one: { sortIndex: number }, other: { sortIndex: number }) =>
  one.sortIndex - other.sortIndex;

/** Sections without entries are left out. */
export function buildCommandTree(
  docs: readonly CommandDoc[],
  restrictAccess: boolean,
  onClick: (node: CommandNode) => void,
): CommandNode[] {
  const offered = docs.filter((entry) => !entry.docOnly && (!restrictAccess || isPublicCommand(entry)));
  function node(id: string, label: string, more: Partial<CommandNode>): CommandNode {
    const created = { id, label, selectable: true, handler: () => onClick(created), ...more } as const;
    return created;
  }

  function entryNode(section: string, entry: CommandDoc): CommandNode {
    const id = `${section}:${entry.id}`;
    const commands = Object.entries(entry.commands).map(([cliName, doc]) => ({ ...doc, cliName }));
    const children = commands
      .toSorted(bySortIndex)
      .map((command) => node(`${id}:${command.apiName}`, command.apiName, { entry, command }));
    return node(id, entry.docName, { entry, children });
  }

  return commandSections.flatMap((section) => {
    const entries = offered.filter(({ sectionType }) => sectionType === section).toSorted(bySortIndex);
    if (entries.length === 0) return [];
    return [node(section, section, { children: entries.map((entry) => entryNode(section, entry)) })];
  });
}
