import type { talvaneCommands } from '../../talvane/commands';
import type { TableTexts } from '../document-commands';

/** Part of the texts of the Talvane's commands. */
export type TalvaneTexts = Partial<TableTexts<typeof talvaneCommands>>;
