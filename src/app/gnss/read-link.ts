import { isErrorOfKind } from '../../core';
import type { ReceiverLink } from './receiver-links';

interface Listeners {
  onBytes: (bytes: Uint8Array) => void;
  /** Bytes were lost, and the link goes on. */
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

/** Reads a receiver until its link ends or the signal fires, and then leaves the link free to be closed. */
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
      // A serial port survives an overrun: what comes now stands in a stream of its own.
      if (!isErrorOfKind(error, 'BufferOverrunError') || link.readable === stream) throw error;
      onOverrun();
    }
  }
}
