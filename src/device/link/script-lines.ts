/** Returns the commands of a script: its lines without comments and blank lines. Comment marks in double quotes are text. */
export function scriptLines(script: string): string[] {
  return script
    .replace(/("[^"\r\n]*")|\/\*[^]*?\*\//g, '$1')
    .split(/\r?\n/)
    .map((line) => line.replace(/("[^"]*")|(\/\/|#).*/g, '$1').trim())
    .filter((line) => line !== '');
}
