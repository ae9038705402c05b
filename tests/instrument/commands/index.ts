import type { CommandTable } from './handler';
import { IDENTITY } from './identity';
import { MAINTENANCE } from './maintenance';
import { MEASURING } from './measuring';
import { STORAGE } from './storage';
import { TRANSFERS } from './transfers';

/** Every command but the settings groups' SET, GET and GET...LIM. */
export const COMMANDS: CommandTable = { ...IDENTITY, ...MEASURING, ...STORAGE, ...TRANSFERS, ...MAINTENANCE };
