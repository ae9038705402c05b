/**
 * The types of a protocol's command functions, derived from its command table.
 * One mapped type over the rows and no recursion: a function's type is worked out only where it is used.
 */
import type {
  CommandTable,
  CommandType,
  InstrumentCommand,
  ParameterDefinition,
  ParameterLimits,
  ReplyLimits,
  SubCommandDefinition,
  multipleResponseParsers,
} from './types';
import type { ParsedValue } from './replies/registry';

interface ProtocolControls {
  /** Replaces the limits of the named parameters of one command function. */
  setLimit(apiName: string, limits: ParameterLimits): void;
  /** Turns NMEA framing on or off for the command functions called from now on. */
  setNmea(useNMEA: boolean): void;
}

/** A command function whose table row is not known to the compiler. */
export type CommandFunction = (argument?: unknown) => InstrumentCommand;

/** One command function per sub-command of the table, by its `apiName`. */
export type InstrumentProtocol<Functions extends CommandTable = CommandTable> = ProtocolControls &
  (string extends keyof Functions ? Readonly<Record<string, CommandFunction>> : CommandFunctions<Functions>);

type CommandFunctions<Functions extends CommandTable> = {
  readonly [Row in TableRow<Functions> as Row['subCommand']['apiName']]: (
    ...argument: Argument<Row['subCommand']['commandType'], Row['parameters']>
  ) => InstrumentCommand<
    Reply<Row['subCommand'], Row['parameters'][number]>,
    Row['subCommand']['responseParser'] extends (typeof multipleResponseParsers)[number] ? true : false
  >;
};

type TableRow<Functions extends CommandTable> = {
  [Key in keyof Functions]: RowOf<Functions[Key]['subCommands'][number], Functions[Key]['parameters']>;
}[keyof Functions];

type RowOf<SubCommand, Parameters> = SubCommand extends SubCommandDefinition
  ? { subCommand: SubCommand; parameters: Parameters }
  : never;

type Argument<Type extends CommandType, Parameters extends readonly ParameterDefinition[]> = Type extends
  'ACTION' | 'SET' | 'READ'
  ? []
  : Parameters extends readonly []
    ? []
    : Type extends 'GETSPECIFIED' | 'GETSPECIFIEDLIMIT'
      ? [choice?: Parameters extends readonly [unknown] ? true : Choice<Parameters[number]>]
      : Extract<Parameters[number], { required: true }> extends never
        ? [value?: Value<Parameters>]
        : [value: Value<Parameters>];

type Value<Parameters extends readonly ParameterDefinition[]> = Parameters extends readonly [
  infer Only extends ParameterDefinition,
]
  ? SentValue<Only>
  : Values<Parameters[number]>;

type Choice<Parameter extends ParameterDefinition> = { readonly [P in Parameter as P['apiName']]?: boolean };

type Values<Parameter extends ParameterDefinition> = {
  readonly [P in Parameter as P['apiName']]?: SentValue<P>;
} & { readonly [P in Extract<Parameter, { required: true }> as P['apiName']]: SentValue<P> };

type SentValue<Parameter extends ParameterDefinition> = Parameter extends {
  values: readonly (infer Allowed)[];
}
  ? Allowed
  : SentValues[Parameter['type']];

interface SentValues {
  number: number;
  boolean: boolean;
  values: number | string;
  enum: number | string;
  string: string;
  /** A flag is sent whenever it is given, so false is not allowed: it would have the same effect as true. */
  void: true;
  static: number | string;
  Date: Date;
  Uint8Array: Uint8Array;
}

type Reply<
  SubCommand extends SubCommandDefinition,
  Parameter extends ParameterDefinition,
> = SubCommand['responseParser'] extends 'multipleValuesOK' | 'multipleLinesValuesOK'
  ? SubCommand['commandType'] extends 'GETSPECIFIEDLIMIT'
    ? { [P in Parameter as P['apiName']]?: ReplyLimits | false }
    : { [P in Parameter as P['apiName']]?: ReceivedValue<P> }
  : ParsedValue<SubCommand['responseParser']>;

type ReceivedValue<Parameter extends ParameterDefinition> = Parameter['type'] extends
  'values' | 'enum' | 'static'
  ? Parameter extends { values: readonly (infer Allowed)[] }
    ? Allowed
    : string
  : ReceivedValues[Parameter['type']];

interface ReceivedValues {
  number: number;
  boolean: boolean;
  values: string;
  enum: string;
  string: string;
  void: never;
  static: string;
  Date: Date;
  Uint8Array: never;
}
