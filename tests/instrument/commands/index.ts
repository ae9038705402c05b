import type { CommandTable } from './handler';
import { IDENTITY } from './identity';
import { MAINTENANCE } from './maintenance';
import { MEASURING } from './measuring';
import { STORAGE } from './storage';
import { TRANSFERS } from './transfers';

/** Every command except SET, GET and GET...LIM of the settings groups. */
export const COMMANDS: CommandTable = { ...IDENTITY, ...MEASURING, ...STORAGE, ...TRANSFERS, ...MAINTENANCE };
