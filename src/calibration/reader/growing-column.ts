const blockLength = 65_536;

type Numbers = Float64Array<ArrayBuffer> | Float32Array<ArrayBuffer>;

/** A list of numbers of any length, in little more memory than its end needs. */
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

  /** The numbers from one place to another in one piece. The column is empty afterwards. */
  take(start = 0, end = this.#length): Kind {
    const joined = this.create(end - start);
    this.#blocks.forEach((block, index) => {
      const offset = index * blockLength;
      const part = block.subarray(Math.max(0, start - offset), Math.max(0, end - offset));
      if (part.length > 0) joined.set(part, Math.max(0, offset - start)); // a place behind the end is refused
      free(block.buffer);
    });
    this.#blocks = [];
    this.#length = 0;
    return joined;
  }
}

/** At once, where the engine can: the garbage collector would come too late for a hundred megabytes. */
function free(buffer: ArrayBuffer & { transfer?(length: number): unknown }): void {
  buffer.transfer?.(0);
}
