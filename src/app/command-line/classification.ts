/** Commands that answer with bulk data, or start a stream of it. Matched at the start of a line. */
export const inputPauseCommands = [
  'readdvllog',
  'readsyslog',
  'readassert',
  'ramdump',
  'download,',
  'applytag,',
  'updatepos,',
  'start', // STARTSPECTRUM and its like as well
] as const;

/** Commands after which the application itself sends bulk data, once the instrument has acknowledged. */
export const ackPauseCommands = ['upload'] as const;

export interface CommandClassification {
  isPauseCommand: boolean;
  commandLabel: string;
}

const startsLineWith = (words: readonly string[]) =>
  new RegExp(String.raw`^[ \t]*(?:\$pkrv,)?(?:${words.join('|')})`, 'im');

const inputPause = startsLineWith(inputPauseCommands);
const ackPause = startsLineWith(ackPauseCommands);

/** Whether what the instrument sends after this command is hidden, and under which label. */
export function classifyWrittenCommand(text: string): CommandClassification {
  const command = text.trim().toLowerCase();
  return {
    isPauseCommand: inputPause.test(command),
    commandLabel: /applytag|updatepos/.test(command) ? 'binary' : command,
  };
}

/** Whether what the application sends after this command is hidden, and under which label. */
export function classifyUploadCommand(text: string): CommandClassification {
  const command = text.trim().toLowerCase();
  return { isPauseCommand: ackPause.test(command), commandLabel: command };
}

/** "OK", CR, LF: how a reply with binary data ends. */
export function endsWithOkLine(bytes: Uint8Array): boolean {
  return [79, 75, 13, 10].every((byte, index) => bytes.at(index - 4) === byte);
}

/** Index of the last entry that is not a notice standing for hidden data; -1 without one. */
export function lastOpenHistoryIndex(
  entries: readonly { readonly value: string }[],
  suffix = 'data>',
): number {
  return entries.findLastIndex(({ value }) => !value.endsWith(suffix));
}
