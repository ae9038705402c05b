/** Whoever handles an error knows its kind by its name. As a text, for people, it's an error like any other. */
export function errorOfKind(kind: string, message: string): Error {
  return Object.defineProperties(new Error(message), {
    name: { value: kind },
    toString: { value: () => `Error: ${message}` },
  });
}
