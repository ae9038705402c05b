import { shallowRef, type Ref } from 'vue';
import type { Bytes, CopyReader } from '../types';
import { CopyStreams, PUBLISH_INTERVAL_MS } from './copy-streams';

export interface StreamFanout {
  /** Begins to read the link; fails when it is already being read. */
  start(): true;
  getCopyReader(strategy?: QueuingStrategy<Bytes>): CopyReader;
  /** A copy that loses nothing: when it is full the link is read no further, and the sender has to wait. */
  getLosslessReader(): CopyReader;
  /** A copy for the command log. */
  getLoggedReader(): CopyReader;
  /** Keeps what comes from now on from the command log, until it's told whether that may see it afterwards. */
  holdLog(): (isShown: boolean) => void;
  /** Ends one copy behind what it still holds. */
  deleteReader(uuid: string): void;
  /** Stops behind the read in progress. */
  pause(): true;
  /** Ends every copy, for good. `stopped` tells when the link's stream is free again. */
  dispose(cancelSource?: boolean): true;
  /** Settles when nothing reads the link's stream any more. */
  readonly stopped: Promise<void>;
  readonly bytesRead: Readonly<Ref<number>>;
  readonly bytesDiscarded: Readonly<Ref<number>>;
  readonly numListeners: Readonly<Ref<number>>;
}

/**
 * Reads a link in one loop and gives every interested party its own copy.
 * @param getSource the link's current stream; a serial port has a new one after a break or an overrun
 * @param onEnd called when the stream ended or failed by itself
 * @param onChunk sees each chunk before the copies get it, so a copy that it makes has the chunk too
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

  /** The stream to go on with after a failed read, if any. */
  function recover(
    error: unknown,
    failed: ReadableStream<Uint8Array>,
  ): ReadableStream<Uint8Array> | undefined {
    console.log('Reading the link failed', error);
    const next = isRecoverable(error) ? getSource() : failed;
    return next === failed ? undefined : next; // the failed one would fail again at once, for ever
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
      // A pump that was paused and still waits for its read just goes on.
      if (!source) stopped = pump();
      return true;
    },
    getCopyReader: (strategy) => copies.create(strategy),
    getLosslessReader: () => copies.create(undefined, true),
    getLoggedReader: () => logged.create(),
    holdLog() {
      heldForLog = [];
      return (isShown) => {
        if (isShown) for (const chunk of heldForLog ?? []) logged.deliver(chunk);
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

/** A serial line survives a break and an overrun, and goes on with a fresh stream. */
function isRecoverable(error: unknown): boolean {
  const text = (error instanceof Error ? error.message : (JSON.stringify(error) ?? '')).toLowerCase();
  return text.includes('break') || text.includes('buffer overrun');
}
