/*
 * Pairs one family's command table with the shared texts to produce its documentation.
 */
import { ambrelo2DCommands } from '../../families/ambrelo2d';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';

export const ambrelo2DCommandDocs = documentFamily(ambrelo2DCommands, sharedTexts);
