/*
 * Documents this family's commands using only the shared texts.
 */
import { uvra2Commands } from '../../families/uvra2';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';

export const uvra2CommandDocs = documentFamily(uvra2Commands, sharedTexts);
