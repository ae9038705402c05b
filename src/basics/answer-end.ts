/** An answer ends with a line that begins with one of these words. */
export const answerEndWords = ['OK', 'ERROR', 'CONFIRM', 'CRITICAL SYSTEM ERROR'] as const;

export type AnswerEndWord = (typeof answerEndWords)[number];

/** The programming of the Doppler unit can also end with this word. In other answers the word is data. */
export const programmingFailure = 'FAIL';

const checksum = String.raw`(?:\*[0-9A-Fa-f]{2})?`;
const nmeaPrefix = String.raw`(?:\$PKRV,)?`;
/** Framed answers begin with the name of the command. GETERROR and FWCONFIRM don't end an answer. */
const notInCommandName = '(?<!GET(?=ERROR)|FW(?=CONFIRM))';

const places = {
  /** Anywhere in a text. Binary data may come right before the word, and may contain the word without a line end. */
  anywhere: [notInCommandName, String.raw`\r\n`],
  /** A line of a text, with nothing else in the line. */
  ownLine: [String.raw`(?:^|\n)${nmeaPrefix}`, String.raw`\r\n`],
  /** The last line of a text. Binary data may come right before the word, and may contain other such lines. */
  endOfText: [notInCommandName, String.raw`\r\n$`],
  /** A single line without its line end. */
  wholeLine: [`^${nmeaPrefix}`, '$'],
} as const;

/**
 * Creates the pattern that recognizes the last line of an answer, with or without an NMEA checksum. The first group of
 * the pattern is the word.
 */
export function answerEndPattern(
  place: keyof typeof places,
  words: readonly string[] = answerEndWords,
): RegExp {
  const [before, after] = places[place];
  return new RegExp(`${before}(${words.join('|')})${checksum}${after}`);
}

/** Returns the word that ends the answer if this is its last line, whatever follows the word in the line. */
export function answerEndOfLine(line: string | Uint8Array): AnswerEndWord | undefined {
  return answerEndWords.find((word) =>
    typeof line === 'string' ? line.startsWith(word) : startsWithWord(line, word),
  );
}

function startsWithWord(line: Uint8Array, word: string): boolean {
  for (let index = 0; index < word.length; index++) {
    if (line[index] !== word.charCodeAt(index)) return false;
  }
  return true;
}
