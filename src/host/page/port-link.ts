/*
 * Moves bytes between one serial channel and a pair of web streams. Received bytes and errors
 * share one queue, which keeps their order, and they go on to the reader only when its stream has
 * room. Bytes are reported as taken at that point, or when they are discarded. Both streams are
 * available only while the state is 'open', and the callback given to the constructor tells the
 * owner that the link is over.
 */
import type { SerialOptions } from '../bridge-types';
import type { PageChannel } from '../channel-multiplexer';

type Arrival = { bytes: Uint8Array; taken: () => void } | { error: DOMException };

/** One opening of a serial port, from `open` to the end, with its streams. */
export class PortLink {
  #state: 'opening' | 'open' | 'ending' = 'opening';
  #readable: ReadableStream<Uint8Array> | undefined;
  #writable: WritableStream<Uint8Array> | undefined;
  #reading: ReadableStreamDefaultController<Uint8Array> | undefined;
  #writing: WritableStreamDefaultController | undefined;
  /** Ends a write that would otherwise wait forever because the line is blocked. */
  #cancelWrite: (reason: unknown) => void = () => {};
  /** Received data waits here until a reader has room for it. Until then, it counts as part of the port's buffer. */
  readonly #arrivals: Arrival[] = [];
  readonly #channel: PageChannel<'serial'>;
  readonly #onEnd: (isLost: boolean) => void;

  constructor(channel: PageChannel<'serial'>, onEnd: (isLost: boolean) => void) {
    this.#channel = channel;
    this.#onEnd = onEnd;
  }

  get readable(): ReadableStream<Uint8Array> | null {
    if (this.#state !== 'open') return null;
    // The same stream is returned until it is cancelled or fails. If the port is still open then,
    // the next access creates a new one, so reading can go on after an overrun.
    return (this.#readable ??= new ReadableStream<Uint8Array>({
      start: (controller) => void (this.#reading = controller),
      pull: () => this.#deliver(),
      cancel: () => this.#discard(),
    }));
  }

  get writable(): WritableStream<Uint8Array> | null {
    if (this.#state !== 'open') return null;
    return (this.#writable ??= new WritableStream<Uint8Array>({
      start: (controller) => {
        this.#writing = controller;
        // An abort of the stream waits for the write in progress. Without this rejection, a
        // blocked line would hold up the abort, and close() with it.
        controller.signal.addEventListener('abort', () => this.#cancelWrite(controller.signal.reason));
      },
      write: (bytes) => this.#write(bytes),
      close: () => void (this.#writable = undefined),
      abort: () => void (this.#writable = undefined),
    }));
  }

  open(path: string, options: SerialOptions): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#channel.onMessage = ([name]) => {
        if (name === 'open') {
          this.#state = 'open';
          resolve();
        } else {
          this.#arrive({ error: new DOMException('Buffer overrun', 'BufferOverrunError') });
        }
      };
      this.#channel.onData = (bytes, taken) => this.#arrive({ bytes, taken });
      this.#channel.onClose = (error) => {
        // Must be read before #fail, which changes the state. If the port was open, its promise is
        // already resolved, and the reject below has no effect.
        const wasOpen = this.#state === 'open';
        if (wasOpen) this.#fail(new DOMException('The device has been lost.', 'NetworkError'));
        this.#onEnd(wasOpen);
        const reason = error ? `: ${error.message}` : '';
        reject(new DOMException(`Failed to open serial port${reason}`, 'NetworkError'));
      };
      this.#channel.post(['open', path, options]);
    });
  }

  async close(): Promise<void> {
    // Fails if a reader or writer still holds a lock on its stream. The state then stays 'open',
    // and the host is not asked to close.
    await Promise.all([this.#readable?.cancel(), this.#writable?.abort()]);
    this.#state = 'ending';
    await new Promise<void>((resolve) => {
      // Replaces the handler from open(), so that a requested end is not reported as a lost
      // device.
      this.#channel.onClose = () => {
        this.#onEnd(false);
        resolve();
      };
      this.#channel.post(['close']);
    });
  }

  #arrive(arrival: Arrival): void {
    this.#arrivals.push(arrival);
    this.#deliver();
  }

  #deliver(): void {
    // A stream has room for one chunk by default. With three chunks waiting and no read pending,
    // the first lowers desiredSize from 1 to 0, and two stay queued until the next pull. After an
    // error, #reading is undefined, which ends the loop.
    while (this.#reading?.desiredSize && this.#arrivals.length > 0) {
      const arrival = this.#arrivals.shift()!;
      if ('error' in arrival) {
        this.#reading.error(arrival.error);
        this.#forgetReadable();
      } else {
        this.#reading.enqueue(arrival.bytes);
        arrival.taken();
      }
    }
  }

  #discard(): void {
    // Discarded bytes must also be reported as taken, or they would still count as part of the
    // port's buffer.
    for (const arrival of this.#arrivals.splice(0)) if ('taken' in arrival) arrival.taken();
    this.#forgetReadable();
  }

  #forgetReadable(): void {
    this.#readable = undefined;
    this.#reading = undefined;
  }

  #write(bytes: Uint8Array): Promise<void> {
    return new Promise((resolve, reject) => {
      // The stream starts a write only after the previous one has settled, so one stored function
      // is enough.
      this.#cancelWrite = reject;
      this.#channel.write(bytes, (error) => (error ? reject(error) : resolve()));
    });
  }

  /** A reader still receives the data that arrived before the error. */
  #fail(error: DOMException): void {
    this.#state = 'ending';
    this.#writing?.error(error);
    this.#arrive({ error });
  }
}
