/** Adds the member's name to the error message. For a member of a group, both names are added, one after the other. */
export function failureOf(name: string, failure: unknown): unknown {
  if (failure instanceof Error) failure.message = `${name}: ${failure.message}`;
  return failure;
}
