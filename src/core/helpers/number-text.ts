/** A minus sign copied from a document is often the typographic one. */
const SIGN = '[+\\-\u2212]';
const wholeNumber = /^\d+$/;
const number = new RegExp(`^${SIGN}?(?:\\d+(?:[.,]\\d+)?|[.,]\\d+)(?:e[+-]?\\d+)?$`, 'i');
const beginning = new RegExp(`^${SIGN}?\\d*[.,]?\\d*(?:e[+-]?\\d*)?$`, 'i');

/**
 * Reads a text that a user typed or pasted. A decimal comma counts as a decimal point, whatever the language.
 * Returns undefined if the text is not exactly one number.
 */
export function parseTypedNumber(text: string): number | undefined {
  const trimmed = text.trim();
  if (!number.test(trimmed)) return undefined;
  const value = Number(trimmed.replace(',', '.').replace('\u2212', '-'));
  return Number.isFinite(value) ? value : undefined;
}

/** For ports and serial numbers, where "9,000" and "9.000" are more likely to mean 9000 than 9. */
export function readWholeNumber(text: string): number | undefined {
  return wholeNumber.test(text.trim()) ? Number(text) : undefined;
}

/** Whether a text that is not a number can become one by further typing, such as "-" or "1,". */
export const isUnfinishedNumber = (text: string): boolean =>
  text.trim() !== '' && parseTypedNumber(text) === undefined && beginning.test(text.trim());
