import { useAppStore } from '../../../app';
import { genericInsight, genericLog, LogMap } from '../../../core';
import { createInstrumentCommands } from '../../../device';

/** What the field for a tag of one's own says about its text. It informs: the tag can be sent all the same. */
export const tagRules = [
  (text: string) => text.length < 50 || 'Tag must be less than 50 characters',
  (text: string) => /^[\w., !?]*$/.test(text) || 'Use only a-z, A-Z, 0-9 and symbols _ . , ! and ?',
];

/** Marks this moment in the instrument's data. False when the text can't be a tag. */
export async function saveTag(tagName: string): Promise<boolean> {
  genericInsight('Using feature', { name: 'AddTag', function: 'saveTag' });
  // Either would end the text on its way to the instrument, and the rest would be read as a command.
  if (/["\r\n]/.test(tagName)) {
    await genericLog('A tag cannot contain a double quote or a line break', {
      notifyUser: true,
      notifyOptions: { type: 'warning' },
    });
    return false;
  }
  const { incrementCounter, tagHistory } = useAppStore();
  const tagNumber = incrementCounter('tag');
  const text = `Tag${tagNumber} ${tagName}`;
  tagHistory.push({ tagNumber, tagName });
  if (await createInstrumentCommands().applyTag(text)) {
    await genericLog(`Tag applied: ${text}`, { level: 'INFO', code: LogMap.COMMAND_OK, notifyUser: true });
  }
  return true;
}
