import type { CommandDefinition, ParameterDefinition } from '../types';
import { talvaneCommands } from './commands';

export interface NumberLimits {
  readonly min?: number;
  readonly max?: number;
  /** A single number outside the limits that is also allowed. */
  readonly stray?: number;
}

function findParameter(command: string, parameter: string): ParameterDefinition {
  const found = Object.values<CommandDefinition>(talvaneCommands)
    .find(({ subCommands }) => subCommands.some(({ apiName }) => apiName === command))
    ?.parameters.find(({ apiName }) => apiName === parameter);
  if (!found) throw new Error(`The command ${command} has no parameter ${parameter}`);
  return found;
}

/** Returns the numbers that a command accepts for a parameter, according to the command table. */
export function numberLimits(command: string, parameter: string): NumberLimits {
  const { limit, values = [] } = findParameter(command, parameter);
  if (limit) {
    const { min, max } = limit.ranges?.[0] ?? {};
    return { min: min as number, max: max as number, stray: limit.values?.[0] as number | undefined };
  }
  // The values are single whole numbers. The first can be separate from the others, as in 0, 2, 3, 4.
  const [first, second] = values as readonly number[];
  const max = values.at(-1) as number;
  return second > first + 1 ? { stray: first, min: second, max } : { min: first, max };
}
