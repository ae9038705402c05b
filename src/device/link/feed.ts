const ignore = () => {};

/**
 * Carries one stream into another until the source ends (true) or the signal fires (false). The sink stays
 * open at the end. Unlike a pipe, an abort lets go of the source at once, even while the sink takes nothing.
 */
export async function feed(
  source: ReadableStream<Uint8Array>,
  sink: WritableStream<Uint8Array>,
  signal: AbortSignal,
): Promise<boolean> {
  const reader = source.getReader();
  const writer = sink.getWriter();
  writer.closed.catch(ignore); // its failure arrives with the next write
  const stop = () => {
    reader.cancel().catch(ignore);
    writer.abort().catch(ignore);
  };
  signal.addEventListener('abort', stop, { once: true });
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return !signal.aborted;
      await writer.write(value);
    }
  } finally {
    signal.removeEventListener('abort', stop);
    reader.cancel().catch(ignore);
    reader.releaseLock();
    writer.releaseLock();
  }
}
