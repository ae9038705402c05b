import { commandBlocker } from '../../../app';

/** Commands that have pages of their own; all in lower case. */
const commandsWithPages: readonly [commands: readonly string[], note: string][] = [
  [['start', 'stop'], 'Use the top bar controls to start and stop the instrument.'],
  [['upload', 'fwupdate', 'dvlupdate'], 'Use the firmware upgrade page found in the instrument menu.'],
  [['fieldcal'], 'Use the online calibration page found in the instrument menu.'],
];

/** Returns the note that is shown instead of sending the text, or undefined if the text is to be sent. */
export function noteForCommand(text: string, isFile: boolean): string | undefined {
  if (isFile) {
    return 'No instrument is connected. Commands may be issued only when instrument is connected.';
  }
  const command = text.toLowerCase();
  const blocker = commandBlocker(text);
  if (blocker) return blocker;
  if (command.startsWith('download')) {
    return 'Use the file download options found in the instrument menu.';
  }
  return commandsWithPages.find(([commands]) => commands.includes(command))?.[1];
}
