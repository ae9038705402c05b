let lastStamp = 0;

/**
 * Where a record lies. Its surroundings may hold far more, so whoever reads looks at `end` first.
 * It has one shape for the records of all classes, which makes reading fast.
 */
export class RecordPlace<R = unknown> {
  view: DataView;
  /** No other place has had this number: what was found out about the record holds as long as it stays. */
  stamp = ++lastStamp;

  /** The data lies in `bytes` from `start` up to, not including, `end`; its header begins at `recordStart`. */
  constructor(
    readonly record: R,
    private bytes: Uint8Array,
    public recordStart: number,
    public start: number,
    public end: number,
  ) {
    this.view = viewOf(bytes);
  }

  /** Goes to the record whose header and data lie in `bytes` from `start` up to, not including, `end`. */
  moveTo(bytes: Uint8Array, start: number, end: number): void {
    if (bytes !== this.bytes) {
      this.bytes = bytes;
      this.view = viewOf(bytes);
    }
    this.recordStart = start;
    this.start = Math.min(start + bytes[start + 1], end);
    this.end = end;
    this.stamp = ++lastStamp;
  }

  get recordBytes(): Uint8Array {
    return this.bytes.subarray(this.recordStart, this.end);
  }
}

function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
}

/** Fails when the data ends before the given bytes do, so that a member never gives part of its value. */
export function requireBytes(place: RecordPlace, at: number, length: number): void {
  if (at + length > place.end) failBeyondEnd(place, at + length);
}

export function failBeyondEnd({ start, end }: RecordPlace, needed: number): never {
  throw new RangeError(`The record's data ends at byte ${end - start}, before byte ${needed - start}`);
}
