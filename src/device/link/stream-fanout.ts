import { shallowRef, type Ref } from 'vue';
import { concatByteList } from '../../core';
import type { Bytes, CopyReader } from '../types';
import { CopyStreams, PUBLISH_INTERVAL_MS } from './copy-streams';

export interface StreamFanout {
  /** Starts reading the link. Fails if the link is already being read. */
  start(): true;
  getCopyReader(strategy?: QueuingStrategy<Bytes>): CopyReader;
  /** A copy without losses: if it is full, reading the link stops and the sender has to wait. */
  getLosslessReader(): CopyReader;
  /** A copy for the command log. */
  getLoggedReader(): CopyReader;
  /** Holds data back from the command log. The returned function ends this: `select` returns the part that is shown. */
  holdLog(): (select: (held: Bytes) => Bytes) => void;
  /** Ends a copy after the data that is still in its queue. */
  deleteReader(uuid: string): void;
  /** Stops reading after the current read. */
  pause(): true;
  /** Ends all copies permanently. `stopped` resolves when the link's stream has been released. */
  dispose(cancelSource?: boolean): true;
  /** Resolves when the link's stream is no longer being read. */
  readonly stopped: Promise<void>;
  readonly bytesRead: Readonly<Ref<number>>;
  readonly bytesDiscarded: Readonly<Ref<number>>;
  readonly numListeners: Readonly<Ref<number>>;
}

/**
 * Reads a link in one loop, and provides a copy for each reader.
 * @param getSource the link's current stream; a serial port has a new one after a break or an overrun
 * @param onEnd called when the stream ended or failed by itself
 * @param onChunk called with each chunk before the copies get it, so a copy that it creates also gets the chunk
 */
export function createStreamFanout(
  getSource: () => ReadableStream<Uint8Array>,
  onEnd?: () => void,
  onChunk?: (chunk: Uint8Array) => void,
): StreamFanout {
  const copies = new CopyStreams('read stream');
  const logged = new CopyStreams('log stream');
  let heldForLog: Bytes[] | undefined;
  const counters = { read: 0, discarded: 0 };
  const bytesRead = shallowRef(0);
  const bytesDiscarded = shallowRef(0);
  const numListeners = shallowRef(0);
  const publishing = setInterval(() => {
    bytesRead.value = counters.read;
    bytesDiscarded.value = counters.discarded;
    numListeners.value = copies.size + logged.size;
  }, PUBLISH_INTERVAL_MS);

  let running = false;
  let source: ReadableStreamDefaultReader<Uint8Array> | undefined;
  let stopped: Promise<void> = Promise.resolve();

  function accept(chunk: Uint8Array): void {
    counters.read += chunk.byteLength;
    onChunk?.(chunk);
    if (copies.size + logged.size === 0) counters.discarded += chunk.byteLength;
    copies.deliver(chunk as Bytes);
    if (heldForLog) heldForLog.push(chunk as Bytes);
    else logged.deliver(chunk as Bytes);
  }

  /** Returns the stream with which to continue after a failed read, if there is one. */
  function recover(
    error: unknown,
    failed: ReadableStream<Uint8Array>,
  ): ReadableStream<Uint8Array> | undefined {
    console.log('Reading the link failed', error);
    const next = isRecoverable(error) ? getSource() : failed;
    return next === failed ? undefined : next; // the failed stream would fail again immediately, without end
  }

  async function readAll(): Promise<void> {
    let stream: ReadableStream<Uint8Array> | undefined = getSource();
    source = stream.getReader();
    while (running) {
      const result = await source.read().catch((error: unknown) => ({ error }));
      if ('error' in result) {
        stream = recover(result.error, stream);
        if (!stream) return;
        source.releaseLock();
        source = stream.getReader();
      } else if (result.done) {
        return;
      } else {
        accept(result.value);
        if (copies.isFull) await copies.waitForRoom();
      }
    }
  }

  async function pump(): Promise<void> {
    try {
      await readAll();
    } catch (error) {
      console.log('Reading the link failed', error);
    }
    source?.releaseLock();
    source = undefined;
    if (running) {
      running = false;
      onEnd?.();
    }
  }

  return {
    start() {
      if (running) throw new Error('Has already been started');
      running = true;
      // A paused loop that is still waiting for its last read simply continues.
      if (!source) stopped = pump();
      return true;
    },
    getCopyReader: (strategy) => copies.create(strategy),
    getLosslessReader: () => copies.create(undefined, true),
    getLoggedReader: () => logged.create(),
    holdLog() {
      heldForLog = [];
      return (select) => {
        const shown = select(concatByteList(heldForLog ?? []));
        if (shown.length > 0) logged.deliver(shown);
        heldForLog = undefined;
      };
    },
    deleteReader(uuid) {
      if (!copies.close(uuid)) throw new Error('Did not find a reader');
    },
    pause() {
      running = false;
      return true;
    },
    dispose(cancelSource = false) {
      running = false;
      clearInterval(publishing);
      copies.end();
      logged.end();
      if (cancelSource) {
        source?.cancel().catch((error: unknown) => console.log('Cancelling the link failed', error));
      }
      return true;
    },
    get stopped() {
      return stopped;
    },
    bytesRead,
    bytesDiscarded,
    numListeners,
  };
}

/** Whether the error is a break or an overrun, after which a serial port continues with a new stream. */
function isRecoverable(error: unknown): boolean {
  const text = (error instanceof Error ? error.message : (JSON.stringify(error) ?? '')).toLowerCase();
  return text.includes('break') || text.includes('buffer overrun');
}
