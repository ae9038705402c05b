/*
 * Turns a command definition and the caller's argument into what is sent: bytes for a binary
 * command, otherwise a text line with or without an NMEA frame. buildCommand takes the parameters
 * one by one from readArgument, which checks their names and allowed values, and passes each to
 * the encoder for the format. Reading is lazy, so a parameter is checked and encoded before the
 * next is looked at. Errors get the name of the function and parameter on the way out.
 */
import { concatByteList } from '../../basics';
import { nmeaChecksum } from '../checksums';
import { atPlace } from '../at-place';
import { commandTypes, type CommandType, type ParameterLimits, type SubCommandDefinition } from '../types';
import { encodeByteParameter, encodeTextParameter } from './encode-parameter';
import type { ParameterEntry, ParameterMap } from './parameter-map';

export interface CommandRow {
  subCommand: SubCommandDefinition;
  parameterMap: ParameterMap;
  /**
   * Names of the parameters that a caller must supply when setting values.
   */
  requireList: readonly string[];
}

interface Framing {
  isBinary: boolean;
  useNMEA: boolean;
}

const encoder = new TextEncoder();

/**
 * For these types the parameters say what to ask for, so they carry no values to set.
 */
export const asksForParameters = (type: CommandType): boolean =>
  type === 'GETSPECIFIED' || type === 'GETSPECIFIEDLIMIT';

/** Checks the argument and returns what to send. */
export function buildCommand(
  row: CommandRow,
  argument: unknown,
  limits: ParameterLimits,
  { isBinary, useNMEA }: Framing,
): string | Uint8Array {
  const { apiName, command, commandType } = row.subCommand;
  // The static type does not bind a definition that arrives at run time.
  if (!commandTypes.includes(commandType)) throw new TypeError(`Unknown command type ${commandType}`);

  const bytes: Uint8Array[] = [encoder.encode(command)];
  let line = `${command},`;
  for (const { key, value, parameter } of readArgument(row, argument)) {
    const name = `${apiName} parameter ${key}`;
    // A parameter without an entry in limits is encoded without a limit check.
    const context = { name, parameter, limit: limits[key]?.limit };
    atPlace(name, () => {
      if (isBinary) bytes.push(encodeByteParameter(value, context));
      else line += encodeTextParameter(commandType, value, context);
    });
  }
  if (isBinary) return concatByteList(bytes);
  // Removes the last comma, which is there even without parameters: "NAME," becomes "NAME".
  line = line.slice(0, -1);
  return useNMEA ? frameNMEA(line) : line;
}

interface GivenParameter {
  key: string;
  value: unknown;
  parameter: ParameterEntry;
}

/** Checks the parameters in the order of the caller, so that the first invalid one is reported. */
function readArgument(row: CommandRow, argument: unknown): Iterable<GivenParameter> {
  const { command, commandType } = row.subCommand;
  // These types take no parameters; null and undefined count as no argument.
  if (commandType === 'READ' || commandType === 'SET' || commandType === 'ACTION') {
    if (argument == null) return [];
    throw new TypeError(`Command ${command} can not have parameter type: ${commandType}`);
  }
  // With several parameters the argument must be an object with their names; with a single one the
  // caller passes the bare value.
  return row.parameterMap.size > 1 ? readNamedValues(row, argument) : readBareValue(row, argument);
}

function* readNamedValues(
  { subCommand, parameterMap, requireList }: CommandRow,
  argument: unknown,
): Generator<GivenParameter> {
  const { apiName, commandType } = subCommand;
  if (argument != null && typeof argument !== 'object') {
    throw new TypeError(`Unsupported parameter type: ${typeof argument}`);
  }
  if (commandType === 'SETSPECIFIED' && requireList.length > 0) {
    if (argument == null) throw new TypeError('Parameter is required and none specified');
    // Only null and undefined count as missing, so 0, false and an empty text are accepted.
    const missing = requireList.find((name) => (argument as Record<string, unknown>)[name] == null);
    if (missing) throw new TypeError(`Parameter ${missing} is required and is not specified`);
  }
  for (const [key, value] of Object.entries(argument ?? {})) {
    const parameter = findParameter(parameterMap, key, apiName);
    // The values of a query are flags that select parameters, so the allowed values do not apply
    // to them.
    if (commandType === 'SETSPECIFIED' || commandType === 'LIST') checkAllowedValue(key, value, parameter);
    yield { key, value, parameter };
  }
}

function* readBareValue(
  { subCommand, parameterMap, requireList }: CommandRow,
  argument: unknown,
): Generator<GivenParameter> {
  const isQuery = asksForParameters(subCommand.commandType);
  if (!isQuery && requireList.length > 0 && argument == null) {
    throw new TypeError('Parameter is required and none is specified');
  }
  // A query for the only parameter needs no argument: true makes the encoder send the parameter's
  // name.
  const value = isQuery ? true : argument;
  // An optional value that is left out sends the command alone.
  if (value == null) return;
  for (const [key, parameter] of parameterMap) {
    if (!isQuery) checkAllowedValue(key, value, parameter);
    yield { key, value, parameter };
  }
}

export function findParameter(parameterMap: ParameterMap, key: string, apiName: string): ParameterEntry {
  const parameter = parameterMap.get(key);
  if (!parameter) throw new TypeError(`Parameter ${key} does not exist for ${apiName} on this instrument`);
  return parameter;
}

function checkAllowedValue(key: string, value: unknown, { validValues }: ParameterEntry): void {
  // Without a list every value is allowed. The comparison is strict, so the text "1" does not
  // match the number 1.
  if (!validValues || validValues.some((allowed) => allowed === value)) return;
  // Shows a boolean as 1 or 0, the form in which a text command sends it.
  const text = typeof value === 'boolean' ? Number(value) : value;
  throw new TypeError(`Parameter ${key} can not have value ${text} on this instrument`);
}

/** The instrument calculates the checksum from bytes, not from characters. */
function frameNMEA(line: string): string {
  // The byte form of nmeaChecksum skips the first byte and the last three, so "*00" has to stand
  // in for the real ending.
  const checksum = nmeaChecksum(encoder.encode(`$PKRV,${line}*00`));
  return `$PKRV,${line}*${checksum.toString(16).toUpperCase().padStart(2, '0')}`;
}
