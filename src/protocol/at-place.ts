/** Adds the place to the message of an error that `run` throws, unless the message names the place already. */
export function atPlace<Result>(place: string, run: () => Result): Result {
  try {
    return run();
  } catch (error) {
    if (error instanceof Error && !error.message.includes(place))
      error.message = `${place}: ${error.message}`;
    throw error;
  }
}
