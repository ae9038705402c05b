/** Returns the text of an error's cause for the log. */
export function errorCauseText(value: unknown): string {
  if (!(value instanceof Error) || !value.cause) return 'Unknown';
  return value.cause instanceof Error ? value.cause.message : jsonOrText(value.cause);
}

function jsonOrText(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value); // circular objects and big integers have no JSON form
  }
}
