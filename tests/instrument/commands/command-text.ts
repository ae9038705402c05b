import { nmeaChecksum } from '../checksums';

export interface Argument {
  name: string;
  /** Without quotes. Undefined for a flag. */
  value?: string;
}

export interface CommandLine {
  keyword: string;
  arguments: readonly Argument[];
  /** The command was framed, so the answer is framed too. */
  framed: boolean;
  /** The framed line has a wrong checksum. */
  damaged?: boolean;
}

/** One line of an answer: named items, with the values as they are sent. */
export interface AnswerLine {
  items: readonly (readonly [name: string, value: string])[];
  /** The items have names even in a plain answer. */
  named?: boolean;
  /** Precedes the items even in a plain answer, as in a list of command lines. */
  keyword?: string;
}

const FRAME = '$PKRV,';

const quoted = (value: string) => `"${value}"`;
export const onWire = (value: string | number) => (typeof value === 'number' ? String(value) : quoted(value));

/** "YYYY-MM-DD hh:mm:ss" in UTC. */
export const clockText = (date: Date) => date.toISOString().slice(0, 19).replace('T', ' ');

export function parseCommand(line: string): CommandLine {
  const framed = line.startsWith(FRAME);
  const damaged = framed && nmeaChecksum(line.slice(1, -3)) !== line.slice(-2).toUpperCase();
  const body = framed ? line.slice(FRAME.length, -3) : line;
  const [keyword, ...rest] = splitOutsideQuotes(body);
  return { keyword: keyword!.trim().toUpperCase(), arguments: rest.map(parseArgument), framed, damaged };
}

export function formatLine(command: CommandLine, line: AnswerLine): string {
  const { keyword } = line;
  if (command.framed) {
    const items = line.items.map(([name, value]) => `${name}=${value}`);
    // Every value of a framed line needs a name, so a listed command is named CMD.
    return frame([command.keyword, ...(keyword ? [`CMD=${keyword}`] : []), ...items].join(','));
  }
  const items = line.items.map(([name, value]) => (line.named || keyword ? `${name}=${value}` : value));
  return [...(keyword ? [keyword] : []), ...items].join(',');
}

/** A line with a single value and no name, such as the length before a file's bytes. */
export function formatValue(command: CommandLine, value: string): string {
  return command.framed ? frame(`${command.keyword},${value}`) : value;
}

export function formatEnd(command: CommandLine, end: string): string {
  return command.framed ? frame(end) : end;
}

function frame(body: string): string {
  const text = FRAME.slice(1) + body;
  return `$${text}*${nmeaChecksum(text)}`;
}

function splitOutsideQuotes(text: string): string[] {
  return text.match(/(?:"[^"]*"|[^,])+/g) ?? [''];
}

function parseArgument(text: string): Argument {
  const equals = text.indexOf('=');
  if (equals < 0) return { name: text.trim().toUpperCase() };
  const value = text.slice(equals + 1).trim();
  return { name: text.slice(0, equals).trim().toUpperCase(), value: value.replace(/^"(.*)"$/, '$1') };
}
