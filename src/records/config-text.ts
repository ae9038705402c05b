import type { ConfigEntry, ConfigValue, SensorConfigTree } from './types';

const configBlock = /^\W?((?:GETCLOCKSTR|ID|READCLOCKSTR|READID)[^]+)/;
const commandLine = /^[A-Z]+,[^]/;
// Commas and equal signs between quotes belong to the value.
const fieldsOfLine = /(?:"[^"]*"|[^,])+/g;
const keyAndValue = /^([^=]*)=((?:"[^"]*"|[^=])*)/;
const decimalNumber = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** Reads the configuration that the instrument writes into its data files. Returns undefined for any other text. */
export function parseConfigText(text: string): SensorConfigTree | undefined {
  const block = configBlock.exec(text)?.[1];
  if (block === undefined) return undefined;

  const tree = withoutPrototype<SensorConfigTree>({
    ID: withoutPrototype({ STR: '', SN: 0 }),
    GETCLOCKSTR: withoutPrototype({ TIME: '' }),
  });
  for (const line of block.split(/\r\n|\r|\n/)) {
    if (!commandLine.test(line)) continue;
    const [command, ...pairs] = splitConfigLine(line);
    addEntry(tree, command, entryOf(pairs));
  }
  return tree;
}

/** Splits a line into its command and its fields. */
export function splitConfigLine(line: string): string[] {
  return line.match(fieldsOfLine) ?? [];
}

/** The value of a command is a list of entries if its name contains "LIST" or if it has several lines. */
function addEntry(tree: SensorConfigTree, command: string, entry: ConfigEntry): void {
  const known = tree[command];
  if (command === 'ID' || command === 'GETCLOCKSTR') tree[command] = entry;
  else if (Array.isArray(known)) known.push(entry);
  else if (known) tree[command] = [known, entry];
  else tree[command] = command.includes('LIST') ? [entry] : entry;
}

function entryOf(pairs: readonly string[]): ConfigEntry {
  const entry = withoutPrototype<ConfigEntry>({});
  for (const pair of pairs) {
    const [, key, value] = keyAndValue.exec(pair) ?? [];
    if (key !== undefined) entry[key] = valueOf(value.replaceAll('"', ''));
  }
  return entry;
}

function valueOf(text: string): ConfigValue {
  const trimmed = text.trim();
  return trimmed === '' || decimalNumber.test(trimmed) ? Number(trimmed) : text;
}

/** The keys come from files, so they must not overwrite built-in members such as `constructor`. */
function withoutPrototype<T extends object>(members: T): T {
  return Object.assign(Object.create(null), members) as T;
}
