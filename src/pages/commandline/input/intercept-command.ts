/** Commands that have pages of their own; all in lower case. */
const commandsWithPages: readonly [commands: readonly string[], note: string][] = [
  [['start', 'stop'], 'Use the top bar controls to start and stop the instrument.'],
  [['upload', 'fwupdate', 'dvlupdate'], 'Use the firmware upgrade page found in the instrument menu.'],
  [['fieldcal'], 'Use the field calibration page found in the instrument page.'],
];

/** They would end whatever the application is doing on the instrument for long. */
const disturbing = /^(start|fieldcal|reboot|format)/;

/** What the user is told in place of sending the text; nothing for what is sent. `work`: what must not be disturbed. */
export function noteForCommand(text: string, isFile: boolean, work?: string): string | undefined {
  if (isFile) {
    return 'No instrument is connected. Commands may be issued only when instrument is connected.';
  }
  const command = text.toLowerCase();
  if (work && disturbing.test(command.trim())) return `${work}. This command would break that off.`;
  if (command.startsWith('download')) {
    return 'Use the file download options found in the instrument menu.';
  }
  return commandsWithPages.find(([commands]) => commands.includes(command))?.[1];
}
