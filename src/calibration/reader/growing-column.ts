const blockLength = 65_536;

type Numbers = Float64Array<ArrayBuffer> | Float32Array<ArrayBuffer>;

/** A list of numbers that grows in blocks, so that it needs little more memory than its numbers. */
export class GrowingColumn<Kind extends Numbers> {
  #blocks: Kind[] = [];
  #length = 0;

  constructor(private readonly create: (length: number) => Kind) {}

  get length(): number {
    return this.#length;
  }

  push(value: number): void {
    const at = this.#length++ % blockLength;
    if (at === 0) this.#blocks.push(this.create(blockLength));
    this.#blocks[this.#blocks.length - 1][at] = value;
  }

  /** Returns the numbers from `start` up to, not including, `end` in one array. The column is empty afterwards. */
  take(start = 0, end = this.#length): Kind {
    const joined = this.create(end - start);
    this.#blocks.forEach((block, index) => {
      const offset = index * blockLength;
      const part = block.subarray(Math.max(0, start - offset), Math.max(0, end - offset));
      if (part.length > 0) joined.set(part, Math.max(0, offset - start)); // `set` throws for offsets past the end
      free(block.buffer);
    });
    this.#blocks = [];
    this.#length = 0;
    return joined;
  }
}

/** Frees the memory immediately if the browser can: the garbage collector would be too late for 100 MB. */
function free(buffer: ArrayBuffer & { transfer?(length: number): unknown }): void {
  buffer.transfer?.(0);
}
