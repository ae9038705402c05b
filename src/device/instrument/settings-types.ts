import type { InstrumentCommand } from '../../protocol';
import type { TalvaneProtocol } from '../../protocol/talvane';
import type { SettingsQuery } from './settings-queries';

export type CommandName = Exclude<keyof TalvaneProtocol, 'setLimit' | 'setNmea'>;

/** The type of the instrument's answer to a command. */
export type ReplyOf<Name extends CommandName> =
  ReturnType<TalvaneProtocol[Name]> extends InstrumentCommand<infer Value> ? Value : never;

/** The type of a command function's argument. */
export type ArgumentOf<Name extends CommandName> = NonNullable<Parameters<TalvaneProtocol[Name]>[0]>;

/** The names in `config`: those of the settings groups, and of a few other answers. */
export type ConfigName = SettingsQuery extends `get${infer Name}` ? Uncapitalize<Name> : never;

/**
 * The instrument's settings as last read or written. A group that the firmware doesn't have, or that could not
 * be read, is undefined.
 */
export type InstrumentConfig = {
  readonly [
    Name in SettingsQuery as Name extends `get${infer Group}` ? Uncapitalize<Group> : never
  ]?: Readonly<ReplyOf<Name>>;
} & { readonly clockAsString?: { readonly time?: string } };
