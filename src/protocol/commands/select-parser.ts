import { responseParsers } from '../replies/registry';
import type { ReplyValueDescriptor } from '../replies/split-values';
import type { ParserStream } from '../types';
import { asksForParameters, findParameter, type CommandRow } from './build-command';

type ParserFactory = (timeoutMs?: number) => ParserStream;

/** Returns the reply parser of a sub-command. Some of its options depend on the argument of the call. */
export function selectParser(row: CommandRow, argument: unknown, useNMEA: boolean): ParserFactory {
  const { command, commandType, responseParser, byteLength } = row.subCommand;
  const text = { useNMEA, nameNMEA: command };

  switch (responseParser) {
    case 'streamFilesOK': {
      const download = describeDownload(argument);
      return (timeout) => responseParsers.streamFilesOK({ ...text, ...download, timeout });
    }
    case 'multipleValuesOK':
    case 'multipleLinesValuesOK': {
      const parameters = describeReply(row, argument);
      const name = commandType === 'GETSPECIFIEDLIMIT' ? 'multipleLimitsOK' : responseParser;
      return (timeout) => responseParsers[name]({ ...text, parameters, timeout });
    }
    case 'listFilesOK': {
      const parameter = { full: argument === 'la' };
      return (timeout) => responseParsers.listFilesOK({ ...text, parameter, timeout });
    }
    case 'numberOK':
    case 'stringOK':
    case 'dateOK':
    case 'voidOK':
    case 'multipleLinesStringOK':
    case 'listFilesTalvaneOK':
    case 'readLogOK':
      return (timeout) => responseParsers[responseParser]({ ...text, timeout });
    case 'voidACK':
    case 'byteACK':
    case 'wordACK':
    case 'dwordACK':
    case 'dateACK':
    case 'Uint8ArrayOK':
      return (timeout) => responseParsers[responseParser]({ timeout });
    case 'Uint8ArrayACK':
    case 'stringACK':
      if (byteLength === undefined) throw new Error(`Byte length is required for parser ${responseParser}`);
      return (timeout) => responseParsers[responseParser]({ byteLength, timeout });
    default:
      throw new TypeError(`Unknown response parser ${responseParser}`);
  }
}

function describeDownload(argument: unknown) {
  const { readLength, useCyclicRedundancyCheck, useChecksum } = (argument ?? {}) as Record<string, unknown>;
  const checksum = useChecksum === true ? 'cks' : 'none';
  return {
    byteLength: readLength === undefined ? undefined : Number(readLength),
    validate: useCyclicRedundancyCheck === true ? 'crc' : checksum,
  } as const;
}

/** Returns the parameters that the reply will contain: the requested ones in the order of the request, or all. */
function describeReply(
  { subCommand, parameterMap }: CommandRow,
  argument: unknown,
): ReplyValueDescriptor[] | undefined {
  if (parameterMap.size === 0) return undefined;
  const chosen =
    asksForParameters(subCommand.commandType) && typeof argument === 'object'
      ? Object.entries(argument ?? {}).flatMap(([key, isChosen]) => (isChosen === false ? [] : [key]))
      : [];
  const keys = chosen.length > 0 ? chosen : [...parameterMap.keys()];
  return keys.map((apiName) => {
    const {
      argument: argumentName,
      apiType,
      validValues,
    } = findParameter(parameterMap, apiName, subCommand.apiName);
    return { apiName, argumentName, type: apiType, required: chosen.length > 0, validValues };
  });
}
