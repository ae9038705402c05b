import { isErrorOfKind } from '../../core';
import type { ReceiverLink } from './receiver-links';

interface Listeners {
  onBytes: (bytes: Uint8Array) => void;
  /** Called when bytes were lost, but the connection continues. */
  onOverrun: () => void;
}

async function readStream(
  stream: ReadableStream<Uint8Array>,
  signal: AbortSignal,
  onBytes: Listeners['onBytes'],
): Promise<void> {
  const reader = stream.getReader();
  const stop = () => void reader.cancel().catch(() => {});
  signal.addEventListener('abort', stop);
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) onBytes(chunk.value);
  } finally {
    signal.removeEventListener('abort', stop);
    reader.releaseLock();
  }
}

/** Reads a receiver until the connection ends or the signal fires. Releases the stream, so that it can be closed. */
export async function readLink(
  link: Pick<ReceiverLink, 'readable'>,
  signal: AbortSignal,
  { onBytes, onOverrun }: Listeners,
): Promise<void> {
  for (;;) {
    const stream = link.readable;
    try {
      return await readStream(stream, signal, onBytes);
    } catch (error) {
      // A serial port survives an overrun, and continues with a new stream.
      if (!isErrorOfKind(error, 'BufferOverrunError') || link.readable === stream) throw error;
      onOverrun();
    }
  }
}
