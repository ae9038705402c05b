import type { AllowedValue, CommandType, ParameterLimit, ParameterType } from '../types';

/** The sections of the documentation, in their order. */
export const commandSections = ['ACTION', 'INFO', 'CONFIGURATION', 'PRODUCTION', 'CALIBRATION'] as const;
export type CommandSectionType = (typeof commandSections)[number];

/** Who may see an entry or a parameter. Undefined means everybody. */
export type CommandAccess = 'User' | 'Admin' | 'Developer';
type CommandScope = 'COMMAND' | 'MEASUREMENT' | 'CONFIRMATION' | 'RETRIEVAL' | 'BOOTLOADER';
export type Paragraphs = readonly string[];

export interface FirmwareSince {
  readonly major: number;
  readonly minor?: number;
}

/** Documentation of one entry in the command table, which is a group of commands for the same settings. */
export interface CommandDoc {
  /** The entry's key in the command table. */
  readonly id: string;
  readonly access?: CommandAccess;
  /** The modes in which the instrument accepts the commands. */
  readonly scope: readonly CommandScope[] | 'ALL';
  /** Place within the section, ascending. */
  readonly sortIndex: number;
  readonly docName: string;
  readonly sectionType: CommandSectionType;
  readonly description: Paragraphs;
  /** The same, worded for the command line. */
  readonly descriptionCommand?: Paragraphs;
  readonly note?: Paragraphs;
  readonly validFwVersion?: readonly FirmwareSince[];
  /** To be read, not offered. */
  readonly docOnly?: boolean;
  /** By the instrument's keyword. */
  readonly commands: Readonly<Record<string, CommandDocCommand>>;
  /** By the instrument's keyword; absent when the commands take no parameters. */
  readonly parametersDef?: Readonly<Record<string, ParameterDoc>>;
}

export interface CommandDocCommand {
  /** The protocol's function that builds the command. */
  readonly apiName: string;
  readonly commandType: CommandType;
  readonly sortIndex: number;
  readonly description: Paragraphs;
  readonly exampleCommand?: readonly CommandExample[];
  /** Calls of the protocol's function. */
  readonly exampleAPI?: readonly string[];
}

/** A line, or a line with its reply. */
export type CommandExample =
  string | { readonly description?: string; readonly in: string; readonly out: readonly string[] };

export interface ParameterDoc {
  /** The protocol's name for the parameter. */
  readonly apiName: string;
  readonly type: Exclude<ParameterType, 'number'> | 'integer' | 'float';
  readonly required?: boolean;
  readonly limit?: ParameterLimitDoc;
  /** What can be chosen, in the order shown. */
  readonly valuesDef?: readonly ValueDoc[];
  /** The factory's value. */
  readonly defaultValue?: number | string;
  /** The first paragraph is the parameter's label. */
  readonly description: Paragraphs;
  readonly descriptionCommand?: Paragraphs;
  readonly unit?: string;
  readonly access?: CommandAccess;
  readonly validFwVersion?: readonly FirmwareSince[];
  readonly deprecated?: readonly FirmwareSince[];
}

export type ParameterLimitDoc = ParameterLimit;

export interface ValueDoc {
  /** What goes into the command. */
  readonly value: AllowedValue;
  /** Shown in its place. */
  readonly enumValue?: string;
  readonly description?: string;
}
