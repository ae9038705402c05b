// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createProtocol } from '../../../protocol';
import { talvaneInstrumentDescriptor } from '../../../protocol/talvane';
import type { CommandNode } from './command-tree';
import { createCommandBuilder, INVALID_COMMAND } from './create-command-builder';
import { fieldRules } from './field-rules';

const below = (nodes: CommandNode[]): CommandNode[] =>
  nodes.flatMap((node) => [node, ...below(node.children ?? [])]);

it('mark exactly the entries that the protocol refuses', async () => {
  const instrument = { type: 'talvane', protocol: createProtocol(talvaneInstrumentDescriptor) } as never;
  const builder = await createCommandBuilder({ instrument, restrictAccess: false });
  const differences: string[] = [];
  const messages = new Set<unknown>();
  for (const node of below(builder.commandList)) {
    if (node.command?.commandType !== 'SETSPECIFIED') continue;
    for (const parameter of Object.values(node.entry!.parametersDef ?? {})) {
      const { type, apiName, limit } = parameter;
      if (!['string', 'float', 'integer'].includes(type)) continue;
      const [min, max] = [Number(limit?.ranges?.[0]?.min ?? 0), Number(limit?.ranges?.[0]?.max ?? 0)];
      const numbers = [min, max, min - 0.001, max + 0.001, -100, 9999, NaN, null];
      for (const entry of type === 'string' ? ['', 'a b', 'a"b', 'a\tb'] : numbers) {
        builder.selectNode(node);
        builder.updateCommand(apiName, entry);
        const problem = fieldRules(parameter)
          .map((accepts) => accepts(entry))
          .find((result) => result !== true);
        const isRefused = builder.commandString.value === INVALID_COMMAND;
        if (isRefused !== (problem !== undefined)) differences.push(`${node.label} ${apiName}=${entry}`);
        messages.add(problem);
      }
    }
  }
  expect(differences).toEqual([]);
  expect([...messages]).toContain('Use -100 or between -20 and 0');
});
