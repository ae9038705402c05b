interface ErrorFacts {
  name: string;
  message: string;
  stack?: string;
}

/** An error and its causes. When the browser copies an error between threads, it loses names that it doesn't know. */
export type PackedError = ErrorFacts[];

/** Maximum number of errors, because causes can be circular. */
const MAX_DEPTH = 10;

export function packError(error: unknown): PackedError {
  const packed: PackedError = [];
  let current = error;
  do {
    const { name, message, stack, cause } = current instanceof Error ? current : new Error(String(current));
    packed.push({ name, message, stack });
    current = cause;
  } while (current != null && packed.length < MAX_DEPTH);
  return packed;
}

export function unpackError(packed: PackedError): Error | undefined {
  return packed.reduceRight<Error | undefined>(
    (cause, { name, message, stack }) => Object.assign(new Error(message, { cause }), { name, stack }),
    undefined,
  );
}
