import { concatByteList } from '../../core';
import { RecordCutter, soundHeaders, type Framing } from '../../records';
import type { Bytes } from '../types';

/** Longer than any record of the instrument, so that a damaged header hides only a limited amount of later data. */
const MAX_RECORD_BYTES = 256 * 1024;

const noBytes: Bytes = new Uint8Array();

const framing: Framing = {
  ...soundHeaders,
  recordLength(bytes, start) {
    const length = soundHeaders.recordLength(bytes, start);
    return length > MAX_RECORD_BYTES ? -1 : length;
  },
};

interface FoundRecord {
  /** The text after the record begins directly after its last byte. A damaged record can hide the beginning. */
  readonly isEndSure: boolean;
  readonly lastByte: number;
}

/** Removes the records from a link's data, to find answers between them: letters within a record are not an answer. */
export class TextBetweenRecords {
  #parts: (Bytes | FoundRecord)[] = [];
  #cutter = this.#createCutter();
  #addedBytes = 0;
  /** Position in the data at which the last damaged record seems to end. Text before this position is not found. */
  #damageEnd = 0;
  /** `#addedBytes` at the last call of `giveUpStalledRecord`. */
  #checkedBytes = 0;
  /** The number of intact records so far. */
  recordCount = 0;

  /** Returns the bytes between the chunk's records; often empty. */
  read(chunk: Uint8Array): Bytes {
    return textOf(this.readParts(chunk));
  }

  /** Returns the same bytes, and the records between them. */
  readParts(chunk: Uint8Array): (Bytes | FoundRecord)[] {
    this.#addedBytes += chunk.length;
    this.#cutter.add(chunk);
    return this.#takeParts();
  }

  /** The last bytes look like the beginning of a record. */
  get isRecordUnfinished(): boolean {
    return this.#addedBytes > this.#cutter.bytesRead + this.#cutter.bytesPassedOver;
  }

  /** The rest of the record has not arrived: it was not a record, or it was truncated. Text may follow it. */
  giveUpRecord(): Bytes {
    this.#cutter.finish();
    const text = textOf(this.#takeParts());
    this.#cutter = this.#createCutter();
    this.#addedBytes = 0;
    this.#damageEnd = 0;
    return text;
  }

  /** Gives up an unfinished record if no more bytes have arrived since the last call. */
  giveUpStalledRecord(): Bytes {
    const isStalled = this.isRecordUnfinished && this.#addedBytes === this.#checkedBytes;
    const text = isStalled ? this.giveUpRecord() : noBytes;
    this.#checkedBytes = this.#addedBytes;
    return text;
  }

  #createCutter(): RecordCutter {
    return new RecordCutter(framing, (bytes) => this.#parts.push(bytes.slice()));
  }

  #takeParts(): (Bytes | FoundRecord)[] {
    while (this.#cutter.next()) {
      const { isIntact, bytes, position, start, end } = this.#cutter;
      const endPosition = position + end - start;
      if (isIntact) this.recordCount++;
      else this.#damageEnd = Math.max(this.#damageEnd, endPosition);
      this.#parts.push({ isEndSure: isIntact && endPosition >= this.#damageEnd, lastByte: bytes[end - 1] });
    }
    const parts = this.#parts;
    this.#parts = [];
    return parts;
  }
}

const textOf = (parts: (Bytes | FoundRecord)[]): Bytes =>
  concatByteList(parts.filter((part) => part instanceof Uint8Array));
