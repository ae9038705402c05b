/*
 * Creates functions that turn an argument into a command ready to send, together with its parser
 * and timing. genFunction prepares what is fixed for a command, and the returned function does the
 * rest at each call through buildCommand and selectParser. The NMEA setting and the limits belong
 * to the generator and are shared by all its functions.
 */
import { atPlace } from '../at-place';
import type { CommandFunction } from '../protocol-types';
import {
  multipleResponseParsers,
  type InstrumentPlatform,
  type ParameterLimits,
  type SubCommandDefinition,
} from '../types';
import { buildCommand, type CommandRow } from './build-command';
import type { ParameterMap } from './parameter-map';
import { selectParser } from './select-parser';

/** Creates the command functions of one protocol, and contains the state that they share. */
export class CommandGenerator {
  private useNMEA = false;
  /** Command function -> limits of its parameters. */
  private readonly limits = new Map<string, ParameterLimits>();

  /**
   * An arrow function in a field keeps its "this" when it is passed on by itself.
   */
  readonly setNmea = (useNMEA: boolean): void => {
    this.useNMEA = useNMEA;
  };

  readonly setLimit = (apiName: string, limits: ParameterLimits): void => {
    // New limits replace those of the same parameter and leave the function's other parameters as
    // they were.
    this.limits.set(apiName, { ...this.limits.get(apiName), ...limits });
  };

  genFunction(
    instrumentPlatform: InstrumentPlatform,
    commandDef: SubCommandDefinition,
    parameterMap: ParameterMap,
    requireList: readonly string[],
  ): CommandFunction {
    const { apiName, command, responseParser, delay, timeout } = commandDef;
    const isBinary = instrumentPlatform === 'ostrima' || commandDef.binType === true;
    const row: CommandRow = { subCommand: commandDef, parameterMap, requireList };

    return (argument) => {
      // Read at the call, so that a later setNmea or setLimit also affects functions that exist
      // already. The one value serves both the frame and the choice of the parser, which have to
      // agree.
      const { useNMEA } = this;
      const limits = this.limits.get(apiName) ?? {};
      const commandString = atPlace(apiName, () =>
        buildCommand(row, argument, limits, { isBinary, useNMEA }),
      );
      return {
        commandString,
        parser: selectParser(row, argument, useNMEA),
        delay,
        timeout,
        apiName,
        commandName: command,
        arguments: argument,
        ...(multipleResponseParsers.some((name) => name === responseParser) && { multipleResponse: true }),
      };
    };
  }
}
