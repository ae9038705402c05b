/** Commands whose answer is a file or a log. They match the beginning of a line. */
const transferCommands = ['readdvllog', 'readsyslog', 'readassert', 'ramdump', 'download,'] as const;

/** The same, and the commands that start a measurement: START, STARTSPECTRUM and STARTNOISETEST. */
export const inputPauseCommands = [...transferCommands, 'start'] as const;

/** Commands after which the application itself sends bulk data, once the instrument has acknowledged. */
export const ackPauseCommands = ['upload'] as const;

export interface CommandClassification {
  isPauseCommand: boolean;
  commandLabel: string;
}

const startsLineWith = (words: readonly string[]) =>
  new RegExp(String.raw`^[ \t]*(?:\$pkrv,)?(?:${words.join('|')})`, 'im');

const inputPause = startsLineWith(inputPauseCommands);
const transfer = startsLineWith(transferCommands);
const ackPause = startsLineWith(ackPauseCommands);

/**
 * Returns whether the log hides the instrument's answer to this command, the label that replaces it, and whether the answer is
 * a file or a log.
 */
export function classifyWrittenCommand(text: string): CommandClassification & { isTransfer: boolean } {
  const command = text.trim().toLowerCase();
  return {
    isPauseCommand: inputPause.test(command),
    isTransfer: transfer.test(command),
    commandLabel: command,
  };
}

/** Returns whether the log hides the data that the application sends after this command, and the label that replaces it. */
export function classifyUploadCommand(text: string): CommandClassification {
  const command = text.trim().toLowerCase();
  return { isPauseCommand: ackPause.test(command), commandLabel: command };
}

/** Returns the index of the last entry that is not a label for hidden data, or -1. */
export function lastOpenHistoryIndex(
  entries: readonly { readonly value: string }[],
  suffix = 'data>',
): number {
  return entries.findLastIndex(({ value }) => !value.endsWith(suffix));
}
