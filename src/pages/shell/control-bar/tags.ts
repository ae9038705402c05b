import { useAppStore } from '../../../app';
import { genericInsight, genericLog, LogMap } from '../../../core';
import { createInstrumentCommands } from '../../../device';

/** Hints for the field of a custom tag. The tag can be sent anyway. */
export const tagRules = [
  (text: string) => text.length < 50 || 'Tag must be less than 50 characters',
  (text: string) => /^[\w., !?]*$/.test(text) || 'Use only a-z, A-Z, 0-9 and symbols _ . , ! and ?',
];

/** Adds a tag to the instrument's data. Returns false if the tag could not be sent, or if the text can't be a tag. */
export async function saveTag(tagName: string): Promise<boolean> {
  genericInsight('Using feature', { name: 'AddTag', function: 'saveTag' });
  // A quotation mark or a line end would end the text early, and the instrument would read the rest as a command.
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
  if (!(await createInstrumentCommands().applyTag(text))) return false;
  await genericLog(`Tag applied: ${text}`, { level: 'INFO', code: LogMap.COMMAND_OK, notifyUser: true });
  return true;
}
