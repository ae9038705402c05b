/** Commands whose answer is bulk data, or that start a data stream. They match the beginning of a line. */
export const inputPauseCommands = [
  'readdvllog',
  'readsyslog',
  'readassert',
  'ramdump',
  'download,',
  'applytag,',
  'updatepos,',
  'start', // also matches STARTSPECTRUM and STARTNOISETEST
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

/** Returns whether the log hides the instrument's answer to this command, and the label that replaces it. */
export function classifyWrittenCommand(text: string): CommandClassification {
  const command = text.trim().toLowerCase();
  return {
    isPauseCommand: inputPause.test(command),
    commandLabel: /applytag|updatepos/.test(command) ? 'binary' : command,
  };
}

/** Returns whether the log hides the data that the application sends after this command, and the label that replaces it. */
export function classifyUploadCommand(text: string): CommandClassification {
  const command = text.trim().toLowerCase();
  return { isPauseCommand: ackPause.test(command), commandLabel: command };
}

/** Whether the bytes end with "OK", CR and LF, as a reply with binary data does. */
export function endsWithOkLine(bytes: Uint8Array): boolean {
  return [79, 75, 13, 10].every((byte, index) => bytes.at(index - 4) === byte);
}

/** Returns the index of the last entry that is not a label for hidden data, or -1. */
export function lastOpenHistoryIndex(
  entries: readonly { readonly value: string }[],
  suffix = 'data>',
): number {
  return entries.findLastIndex(({ value }) => !value.endsWith(suffix));
}
