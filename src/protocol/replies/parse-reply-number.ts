/**
 * Reads a decimal number, with or without blanks around it. An empty text is 0. Returns undefined for any other text.
 */
export function parseReplyNumber(text: string): number | undefined {
  const number = Number(text);
  return /^[\s\d.eE+-]*$/.test(text) && !Number.isNaN(number) ? number : undefined;
}
