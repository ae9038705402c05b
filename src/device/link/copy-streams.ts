import type { Bytes, CopyReader } from '../types';

const COPY_QUEUE_BYTES = 16 * 1024 * 1024;

/** Byte counters reach the screen this often, not once per chunk. */
export const PUBLISH_INTERVAL_MS = 250;

interface Copy {
  controller: ReadableStreamDefaultController<Bytes>;
  /** The source waits for this one. */
  isLossless: boolean;
}

/**
 * The copies of one byte stream. A consumer that does not keep up loses chunks, and nobody else does; or, with a
 * lossless copy, it slows the source down for everybody.
 */
export class CopyStreams {
  readonly #copies = new Map<string, Copy>();

  #onRoom = () => {};

  #ended = false;

  /** `label` begins the warning about a full copy. */
  constructor(private readonly label: string) {}

  get size(): number {
    return this.#copies.size;
  }

  /** @param strategy replaces the queue of 16 MiB */
  create(strategy?: QueuingStrategy<Bytes>, isLossless = false): CopyReader {
    const uuid = crypto.randomUUID();
    const readStream = new ReadableStream<Bytes>(
      {
        start: (controller) => {
          if (this.#ended) controller.close();
          else this.#copies.set(uuid, { controller, isLossless });
        },
        pull: () => this.#onRoom(),
        cancel: () => {
          this.#copies.delete(uuid);
          this.#onRoom();
        },
      },
      strategy ?? new ByteLengthQueuingStrategy({ highWaterMark: COPY_QUEUE_BYTES }),
    );
    return { uuid, readStream };
  }

  /** All copies get the chunk itself: who reads one never changes it. */
  deliver(chunk: Bytes): void {
    for (const [uuid, copy] of this.#copies) {
      if (this.#hasRoom(uuid, copy, chunk.byteLength)) copy.controller.enqueue(chunk);
    }
  }

  /** Settles when every lossless copy has room again; the source is read no further until then. */
  async waitForRoom(): Promise<void> {
    while (this.isFull) await new Promise<void>((resolve) => (this.#onRoom = resolve));
  }

  /** A lossless copy has no room. */
  get isFull(): boolean {
    for (const { controller, isLossless } of this.#copies.values()) {
      if (isLossless && (controller.desiredSize ?? Infinity) <= 0) return true;
    }
    return false;
  }

  #hasRoom(uuid: string, { controller, isLossless }: Copy, size: number): boolean {
    const room = controller.desiredSize ?? Infinity;
    if (room >= size || isLossless) return true;
    console.warn(`${this.label} ${uuid} has no room for more data, max ${room} vs ${size}`);
    return false;
  }

  /** Ends the copy's stream behind what it still holds; false when there is no such copy. */
  close(uuid: string): boolean {
    const copy = this.#copies.get(uuid);
    this.#copies.delete(uuid);
    try {
      copy?.controller.close();
    } catch {
      // it was closed already
    }
    this.#onRoom();
    return copy !== undefined;
  }

  /** Ends every copy, and those asked for later too. */
  end(): void {
    this.#ended = true;
    for (const uuid of [...this.#copies.keys()]) this.close(uuid);
  }
}
