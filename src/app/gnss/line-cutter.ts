/** No sentence is nearly as long; what is longer without an end is noise. */
const MAX_LINE_LENGTH = 4096;

/** Cuts a receiver's bytes into lines, wherever they were torn on their way. */
export function createLineCutter() {
  let decoder = new TextDecoder();
  let unfinished = '';

  return {
    /** The lines that these bytes complete, without the white space around them; none is empty. */
    cut(bytes: Uint8Array): string[] {
      const lines = (unfinished + decoder.decode(bytes, { stream: true })).split('\n');
      unfinished = lines.pop()!.slice(-MAX_LINE_LENGTH);
      return lines.map(withoutNoise).filter((line) => line !== '');
    },
    /** What comes next doesn't follow what came before. */
    reset(): void {
      decoder = new TextDecoder();
      unfinished = '';
    },
  };
}

/** A sentence holds no other "$" than the one it begins with: what stands before is noise, or one that was torn. */
function withoutNoise(line: string): string {
  return line.slice(Math.max(0, line.lastIndexOf('$'))).trim();
}
