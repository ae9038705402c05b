/** Sentences are much shorter than this. A longer text without a line end is noise. */
const MAX_LINE_LENGTH = 4096;

/** Splits a receiver's bytes into lines. The bytes can arrive in chunks of any size. */
export function createLineCutter() {
  let decoder = new TextDecoder();
  let unfinished = '';

  return {
    /** Returns the lines that these bytes complete, trimmed and without empty lines. */
    cut(bytes: Uint8Array): string[] {
      const lines = (unfinished + decoder.decode(bytes, { stream: true })).split('\n');
      unfinished = lines.pop()!.slice(-MAX_LINE_LENGTH);
      return lines.map(withoutNoise).filter((line) => line !== '');
    },
    /** Drops the unfinished line: the next bytes don't continue it. */
    reset(): void {
      decoder = new TextDecoder();
      unfinished = '';
    },
  };
}

/** Only the first character of a sentence is a "$". Text before the last "$" is noise or a truncated sentence. */
function withoutNoise(line: string): string {
  return line.slice(Math.max(0, line.lastIndexOf('$'))).trim();
}
