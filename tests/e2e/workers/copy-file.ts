/** Simulates a conversion: copies a file once, or repeatedly until it is canceled, or ends unexpectedly. */
export interface CopyRequest {
  type: 'once' | 'endlessly' | 'close' | 'throw later';
  data: { file: File; output: FileSystemFileHandle };
}

export type CopyEvent = { type: 'state'; data: 'copying' | 'canceled' };

export async function copyFile(
  { type, data }: CopyRequest,
  { onMessage, signal }: { onMessage: (event: CopyEvent) => void; signal: AbortSignal },
): Promise<Uint8Array<ArrayBuffer>> {
  // In a worker, the global `close` ends the worker itself, so the caller gets neither a result
  // nor an error from it.
  if (type === 'close') close();
  // The promise never settles, and the timer throws outside of it. The error is therefore uncaught
  // in the worker instead of rejecting this call.
  if (type === 'throw later') await new Promise(() => setTimeout(() => fail('Too late')));
  const output = await data.output.createWritable();
  const bytes = new Uint8Array(await data.file.arrayBuffer());
  try {
    do {
      await output.write(bytes);
      onMessage({ type: 'state', data: 'copying' });
      // Checked after the write, so "copying" is reported at least once before a cancellation.
      signal.throwIfAborted();
    } while (type !== 'once');
  } catch (error) {
    // Discards what was written. Only `close` puts the bytes into the file.
    await output.abort();
    onMessage({ type: 'state', data: 'canceled' });
    throw error;
  }
  await output.close();
  return bytes;
}

function fail(message: string): never {
  throw new Error(message);
}
