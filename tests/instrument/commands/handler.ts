/*
 * Defines how a command is answered and how its arguments are read. A table maps keywords to
 * handlers, and a handler receives the instrument's state and the parsed command. Queries build a
 * list of named values and pass it through `values` or `chosen`, while the argument readers throw
 * on missing or malformed input, which ends the command as an error.
 */
import type { Talvane } from '../talvane';
import { invalidValue, missingArgument, unknownArgument } from './command-error';
import { onWire, type AnswerLine, type CommandLine } from './command-text';
import type { Answer } from './answer';

/** Throws a `CommandError` where the instrument replies ERROR. */
export type CommandHandler = (talvane: Talvane, command: CommandLine) => Answer;
export type CommandTable = Readonly<Record<string, CommandHandler>>;

export type Named = readonly (readonly [name: string, value: string | number])[];

/** Returns the requested values in the requested order, or all values if none was named. */
export const values = (command: CommandLine, all: Named): Answer =>
  chosen(
    command,
    all.map(([name, value]) => [name, onWire(value)]),
  );

export function chosen({ arguments: requested }: CommandLine, all: AnswerLine['items']): Answer {
  if (requested.length === 0) return { lines: [{ items: all }] };
  // Each requested name is looked up on its own, so a name given twice is answered twice, and one
  // unknown name rejects the whole command.
  const items = requested.map(({ name }) => {
    const item = all.find(([known]) => known === name);
    if (!item) throw unknownArgument(name);
    return item;
  });
  return { lines: [{ items }] };
}

export const argumentOf = ({ arguments: given }: CommandLine, name: string): string | undefined =>
  given.find((argument) => argument.name === name)?.value;

export function needed(command: CommandLine, name: string): string {
  const value = argumentOf(command, name);
  // An empty text counts as given, which SETCLOCKSTR needs to clear the time.
  if (value === undefined) throw missingArgument(name);
  return value;
}

export function neededNumber(command: CommandLine, name: string): number {
  const value = Number(needed(command, name));
  if (Number.isNaN(value)) throw invalidValue(name);
  return value;
}
