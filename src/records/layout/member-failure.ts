/** The failure to read a member, which names it. One of a group's member gets a name from each of the two. */
export function failureOf(name: string, failure: unknown): unknown {
  if (failure instanceof Error) failure.message = `${name}: ${failure.message}`;
  return failure;
}
