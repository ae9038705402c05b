/** The commands of a script: its lines without comments and blanks. */
export function scriptLines(script: string): string[] {
  return script
    .replace(/\/\*[\s\S]*?\*\//g, '')
    .split(/\r?\n/)
    .map((line) => line.replace(/\/\/.*/, '').trim())
    .filter((line) => line !== '');
}
