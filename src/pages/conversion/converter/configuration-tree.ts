import { splitConfigLine } from '../../../records';

export interface ConfigurationNode {
  key: string;
  label: string;
  children?: ConfigurationNode[];
}

/** Creates a node for each command, with its parameters as children. */
export function configurationTree(text: string): ConfigurationNode[] {
  const used = new Map<string, number>();
  /** Labels are not unique, so each node gets a unique key. */
  function nodeOf(label: string): ConfigurationNode {
    const count = used.get(label) ?? 0;
    used.set(label, count + 1);
    return { label, key: count === 0 ? label : `${label} ${count}` };
  }
  const lines = text.split('\r\n').filter((line) => line !== '');
  return lines.map((line) => {
    const [command = '', ...parameters] = splitConfigLine(line);
    return { ...nodeOf(command), children: parameters.map(nodeOf) };
  });
}
