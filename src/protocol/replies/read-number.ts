/** A decimal number, blanks around it ignored; an empty text is 0, any other text gives nothing. */
export function readNumber(text: string): number | undefined {
  const number = Number(text);
  return /^[\s\d.eE+-]*$/.test(text) && !Number.isNaN(number) ? number : undefined;
}
