import type { Bytes, CopyReader } from '../types';

const COPY_QUEUE_BYTES = 16 * 1024 * 1024;

/** Interval at which byte counters are updated on the screen. */
export const PUBLISH_INTERVAL_MS = 250;

interface Copy {
  controller: ReadableStreamDefaultController<Bytes>;
  /** The source waits for this copy if it is full. */
  isLossless: boolean;
}

/**
 * The copies of one byte stream. If a reader is too slow, only this reader loses chunks. A lossless
 * copy slows down the source instead, and thereby all readers.
 */
export class CopyStreams {
  readonly #copies = new Map<string, Copy>();

  #onRoom = () => {};

  #ended = false;

  /** @param label the beginning of the warning about a full copy */
  constructor(private readonly label: string) {}

  get size(): number {
    return this.#copies.size;
  }

  /** @param strategy replaces the default queue of 16 MiB */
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

  /** All copies get the same chunk, so readers must not change it. */
  deliver(chunk: Bytes): void {
    for (const [uuid, copy] of this.#copies) {
      if (this.#hasRoom(uuid, copy, chunk.byteLength)) copy.controller.enqueue(chunk);
    }
  }

  /** Resolves when every lossless copy has space again. The source is not read until then. */
  async waitForRoom(): Promise<void> {
    while (this.isFull) await new Promise<void>((resolve) => (this.#onRoom = resolve));
  }

  /** A lossless copy is full. */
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

  /** Ends a copy after the data that is still in its queue. Returns false if there is no such copy. */
  close(uuid: string): boolean {
    const copy = this.#copies.get(uuid);
    this.#copies.delete(uuid);
    try {
      copy?.controller.close();
    } catch {
      // the copy was already closed
    }
    this.#onRoom();
    return copy !== undefined;
  }

  /** Ends all copies, including copies that are requested later. */
  end(): void {
    this.#ended = true;
    for (const uuid of [...this.#copies.keys()]) this.close(uuid);
  }
}
