let lastStamp = 0;

/**
 * The place of a record in a buffer. The buffer can be much longer, so code that reads must check `end` first. All
 * record classes use this one class, which keeps reading fast.
 */
export class RecordPlace<R = unknown> {
  view: DataView;
  /**
   * Changes with every record and is never used twice, so values that were cached for a record are valid while it
   * stays.
   */
  stamp = ++lastStamp;

  /** Position of the record's header in the buffer. */
  recordStart = 0;

  /** `bytes` begins with the record's header. The data is in `bytes` from `start` up to, not including, `end`. */
  constructor(
    readonly record: R,
    private bytes: Uint8Array,
    public start: number,
    public end: number,
  ) {
    this.view = viewOf(bytes);
  }

  /** Moves to the record whose header and data are in `bytes` from `start` up to, not including, `end`. */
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

/** Throws if the data ends before the given bytes do, so that a member never returns a part of its value. */
export function requireBytes(place: RecordPlace, at: number, length: number): void {
  if (at + length > place.end) failBeyondEnd(place, at + length);
}

export function failBeyondEnd({ start, end }: RecordPlace, needed: number): never {
  throw new RangeError(`The record's data ends at byte ${end - start}, before byte ${needed - start}`);
}
