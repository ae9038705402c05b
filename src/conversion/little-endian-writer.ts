/** Builds file headers from whole numbers, with the lowest byte first. */
export class LittleEndianWriter {
  readonly #bytes: number[] = [];

  u8(...values: readonly number[]): this {
    return this.#add(values, 1);
  }

  u16(...values: readonly number[]): this {
    return this.#add(values, 2);
  }

  u32(...values: readonly number[]): this {
    return this.#add(values, 4);
  }

  u64(...values: readonly number[]): this {
    return this.#add(values, 8);
  }

  raw(bytes: Uint8Array): this {
    for (const byte of bytes) this.#bytes.push(byte);
    return this;
  }

  /** Fills up with zeros until the length is a multiple of `unit`. */
  pad(unit: number): this {
    while (this.#bytes.length % unit !== 0) this.#bytes.push(0);
    return this;
  }

  finish(): Uint8Array<ArrayBuffer> {
    return Uint8Array.from(this.#bytes);
  }

  #add(values: readonly number[], count: number): this {
    for (const value of values) {
      for (let rest = value, byte = 0; byte < count; byte++, rest = Math.floor(rest / 256)) {
        this.#bytes.push(rest % 256);
      }
    }
    return this;
  }
}
