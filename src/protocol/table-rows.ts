/** Shorthand for the rows of a command table. They keep names and values as literal types, which the protocol's types need. */
import type { CommandType, ParameterLimit, ResponseParserName } from './types';

export const subCommand = <
  const ApiName extends string,
  const Type extends CommandType,
  const Parser extends ResponseParserName,
>(
  apiName: ApiName,
  command: string,
  commandType: Type,
  responseParser: Parser,
) => ({ apiName, command, commandType, responseParser });

/** Sends values or flags. The instrument answers only OK. */
export const setCommand = <const ApiName extends string>(apiName: ApiName, command: string) =>
  subCommand(apiName, command, 'SETSPECIFIED', 'voidOK');

/** Asks for values. */
export const getCommand = <const ApiName extends string>(apiName: ApiName, command: string) =>
  subCommand(apiName, command, 'GETSPECIFIED', 'multipleValuesOK');

/** Asks which values the instrument accepts. */
export const limitsCommand = <const ApiName extends string>(apiName: ApiName, command: string) =>
  subCommand(apiName, command, 'GETSPECIFIEDLIMIT', 'multipleValuesOK');

/** Numbers from `min` to `max`, both included, and the extra values. */
export const numberRange = (min: number, max: number, ...values: number[]): ParameterLimit => ({
  ranges: [{ min, max }],
  ...(values.length > 0 && { values }),
});

export const atLeast = (min: number): ParameterLimit => ({ ranges: [{ min }] });
