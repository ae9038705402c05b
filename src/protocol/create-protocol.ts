import { CommandGenerator } from './commands/command-generator';
import { buildParameterMap } from './commands/parameter-map';
import type { CommandFunction, InstrumentProtocol } from './protocol-types';
import {
  instrumentFamilies,
  instrumentPlatforms,
  type CommandTable,
  type InstrumentDescriptor,
} from './types';

/** One command function for each sub-command of the instrument's table. */
export function createProtocol<Functions extends CommandTable>(
  descriptor: InstrumentDescriptor<Functions>,
): InstrumentProtocol<Functions> {
  const { instrumentPlatform, family, functions } = descriptor;
  if (!instrumentPlatforms.includes(instrumentPlatform)) throw new TypeError('Unknown instrument class');
  if (!instrumentFamilies.includes(family)) throw new TypeError('Unknown instrument family');

  const generator = new CommandGenerator();
  const commandFunctions: Record<string, CommandFunction> = {};
  for (const definition of Object.values(functions)) {
    const { parameterMap, requireList, protocolLimits } = buildParameterMap(definition);
    for (const subCommand of definition.subCommands) {
      const { apiName, commandType } = subCommand;
      if (commandType === 'SETSPECIFIED' || commandType === 'LIST' || commandType === 'STREAM') {
        generator.setLimit(apiName, protocolLimits);
      }
      commandFunctions[apiName] = generator.genFunction(
        instrumentPlatform,
        subCommand,
        parameterMap,
        requireList,
      );
    }
  }
  const { setLimit, setNmea } = generator;
  return { ...commandFunctions, setLimit, setNmea } as InstrumentProtocol<Functions>;
}
