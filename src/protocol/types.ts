/** The dialects: text lines, or the byte strings of the older instrument generation. */
export const instrumentPlatforms = ['qv3hs', 'ostrima'] as const;
export type InstrumentPlatform = (typeof instrumentPlatforms)[number];

export const instrumentFamilies = [
  'halvestra',
  'bexlin',
  'dvl',
  'talvane',
  'quellaro2',
  'uvra2',
  'uvra',
  'quellaro',
  'bexlin2',
  'ambrelo2D',
  'dvl2',
] as const;
type InstrumentFamily = (typeof instrumentFamilies)[number];

export const commandTypes = [
  'ACTION',
  'SET',
  'READ',
  'SETSPECIFIED',
  'LIST',
  'STREAM',
  'GETSPECIFIED',
  'GETSPECIFIEDLIMIT',
] as const;
export type CommandType = (typeof commandTypes)[number];

/** `enum` is read like `values`; no command sends it. */
export type ParameterType =
  'number' | 'boolean' | 'values' | 'enum' | 'string' | 'void' | 'static' | 'Date' | 'Uint8Array';

export type OstrimaType = 'BYTE' | 'WORD' | 'DWORD' | 'BCD';

export type ResponseParserName =
  | 'Uint8ArrayACK'
  | 'Uint8ArrayOK'
  | 'booleanOK'
  | 'byteACK'
  | 'compassParser'
  | 'dateACK'
  | 'dateOK'
  | 'dwordACK'
  | 'listFilesTalvaneOK'
  | 'listFilesOK'
  | 'multipleLimitsOK'
  | 'multipleLinesStringOK'
  | 'multipleLinesValuesOK'
  | 'multipleValuesOK'
  | 'numberOK'
  | 'readLogOK'
  | 'singleValueOK'
  | 'streamFilesOK'
  | 'stringACK'
  | 'stringOK'
  | 'voidACK'
  | 'voidAck'
  | 'voidOK'
  | 'wordACK';

/** Replies read by these parsers can contain any number of values, so the result is a list. */
export const multipleResponseParsers = [
  'multipleLinesValuesOK',
  'streamFilesOK',
  'listFilesOK',
  'listFilesTalvaneOK',
  'readLogOK',
  'multipleLinesStringOK',
] as const satisfies readonly ResponseParserName[];

export interface LimitRange {
  readonly min?: number | string;
  readonly max?: number | string;
}

export interface ParameterLimit {
  /** A number must be in all ranges. With `isCharLimit`, each character must be in one of them. */
  readonly ranges?: readonly LimitRange[];
  /** Values, or with `isCharLimit` single characters, that are allowed outside the ranges. */
  readonly values?: readonly (number | string)[];
  readonly isCharLimit?: boolean;
  /** Maximum length of a text. */
  readonly length?: number;
}

/** Parameter `apiName` -> its limit. */
export type ParameterLimits = Readonly<Record<string, { readonly limit?: ParameterLimit }>>;

export type AllowedValue = number | string | boolean;

export interface ParameterDefinition {
  readonly apiName: string;
  /** The instrument's own keyword for the parameter. */
  readonly argument: string;
  readonly type: ParameterType;
  readonly required?: boolean;
  readonly values?: readonly AllowedValue[];
  readonly limit?: ParameterLimit;
  readonly ostrimaType?: OstrimaType;
}

export interface SubCommandDefinition {
  readonly apiName: string;
  /** The instrument's keyword; in the binary dialect two bytes. */
  readonly command: string;
  readonly commandType: CommandType;
  readonly responseParser: ResponseParserName;
  /** Sent as bytes, even if the other commands of the instrument are text. */
  readonly binType?: boolean;
  /** Length of a fixed-length reply, without its acknowledgement. */
  readonly byteLength?: number;
  readonly delay?: number;
  /** Milliseconds that each read of the reply may take. */
  readonly timeout?: number;
}

/** Several keywords (such as set, get and limits) over one list of parameters. */
export interface CommandDefinition {
  readonly subCommands: readonly SubCommandDefinition[];
  readonly parameters: readonly ParameterDefinition[];
}

export type CommandTable = Readonly<Record<string, CommandDefinition>>;

export interface InstrumentDescriptor<Functions extends CommandTable = CommandTable> {
  readonly instrumentPlatform: InstrumentPlatform;
  readonly family: InstrumentFamily;
  readonly variant: string;
  readonly functions: Functions;
}

/**
 * Reads one reply. Bytes go into `writable` in pieces of any size; `readable` gives the values,
 * closes when the command succeeded and fails when it failed.
 */
export interface ParserStream<Value = unknown> {
  readonly writable: WritableStream<Uint8Array>;
  readonly readable: ReadableStream<Value>;
}

/**
 * One call of a command function, checked and ready to send. `Value` is the type of the values in the reply.
 * `Multiple` is true if the reply can contain any number of them.
 */
export interface InstrumentCommand<Value = unknown, Multiple extends boolean = boolean> {
  /** A text is sent with CR LF after it, bytes are sent unchanged. */
  readonly commandString: string | Uint8Array;
  readonly parser: (timeoutMs?: number) => ParserStream<Value>;
  readonly delay?: number;
  readonly timeout?: number;
  readonly apiName: string;
  /** The instrument's keyword. */
  readonly commandName: string;
  readonly arguments: unknown;
  /** Set if the result is always a list, even with one value or none. */
  readonly multipleResponse?: Multiple;
}

/** The numbers or texts that an instrument says it accepts for one parameter. */
export interface ReplyLimits {
  ranges: LimitRange[];
  values: (number | string)[];
}
