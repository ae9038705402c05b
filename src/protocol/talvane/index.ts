/*
 * Binds the command table to the descriptor that createProtocol turns into callable functions, and
 * derives the matching static type from the same table.
 */
import type { InstrumentProtocol } from '../protocol-types';
import type { InstrumentDescriptor } from '../types';
import { talvaneCommands } from './commands';

export { talvaneCommands };
export { numberLimits, type NumberLimits } from './number-limits';

/**
 * The typeof argument carries the table's literal names and values into createProtocol, so a
 * misspelt parameter or an unlisted value is refused at compile time.
 */
export const talvaneInstrumentDescriptor: InstrumentDescriptor<typeof talvaneCommands> = {
  instrumentPlatform: 'qv3hs',
  family: 'talvane',
  variant: 'generic',
  functions: talvaneCommands,
};

/**
 * Follows the table, so a command added to talvaneCommands needs no edit here.
 */
export type TalvaneProtocol = InstrumentProtocol<typeof talvaneCommands>;
