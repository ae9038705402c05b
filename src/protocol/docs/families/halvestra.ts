/*
 * Documents this family's commands with the shared texts, overriding none of them.
 */
import { halvestraCommands } from '../../families/halvestra';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';

export const halvestraCommandDocs = documentFamily(halvestraCommands, sharedTexts);
