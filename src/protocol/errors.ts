/** Whoever handles an error knows its kind by its name. As a text, for people, it's an error like any other. */
export function errorOfKind(kind: string, message: string): Error {
  return Object.defineProperties(new Error(message), {
    name: { value: kind },
    toString: {
      value(this: Error) {
        return `Error: ${this.message}`;
      },
    },
  });
}

/** A failure in here names the place, unless it does already. */
export function atPlace<Result>(place: string, run: () => Result): Result {
  try {
    return run();
  } catch (error) {
    if (error instanceof Error && !error.message.includes(place))
      error.message = `${place}: ${error.message}`;
    throw error;
  }
}
