import { concatByteList } from '../../core';
import { RecordCutter, soundHeaders, type Framing } from '../../records';
import type { Bytes } from '../types';

/** Longer than any record of the instrument: a damaged header must not hide what follows for long. */
const MAX_RECORD_BYTES = 256 * 1024;

const noBytes: Bytes = new Uint8Array();

const framing: Framing = {
  ...soundHeaders,
  recordLength(bytes, start) {
    const length = soundHeaders.recordLength(bytes, start);
    return length > MAX_RECORD_BYTES ? -1 : length;
  },
};

/** Takes the records out of what a link delivers: an answer stands between them, and letters within one are none. */
export class TextBetweenRecords {
  #pieces: Uint8Array[] = [];
  #cutter = this.#createCutter();
  #addedBytes = 0;
  /** `#addedBytes` at the last call of `giveUpStalledRecord`. */
  #checkedBytes = 0;
  /** Intact ones so far. */
  recordCount = 0;

  /** What stands between the records of the chunk; often nothing. */
  read(chunk: Uint8Array): Bytes {
    this.#addedBytes += chunk.length;
    this.#cutter.add(chunk);
    return this.#takeText();
  }

  /** Something came that looks like the beginning of a record. */
  get isRecordUnfinished(): boolean {
    return this.#addedBytes > this.#cutter.bytesRead + this.#cutter.bytesPassedOver;
  }

  /** The rest of the record has not arrived: it was not a record, or it was truncated. Text may follow it. */
  giveUpRecord(): Bytes {
    this.#cutter.finish();
    const text = this.#takeText();
    this.#cutter = this.#createCutter();
    this.#addedBytes = 0;
    return text;
  }

  /** Gives up a record of which nothing more has arrived since the last call. */
  giveUpStalledRecord(): Bytes {
    const isStalled = this.isRecordUnfinished && this.#addedBytes === this.#checkedBytes;
    const text = isStalled ? this.giveUpRecord() : noBytes;
    this.#checkedBytes = this.#addedBytes;
    return text;
  }

  #createCutter(): RecordCutter {
    return new RecordCutter(framing, (bytes) => this.#pieces.push(bytes.slice()));
  }

  #takeText(): Bytes {
    while (this.#cutter.next()) if (this.#cutter.isIntact) this.recordCount++;
    const text = concatByteList(this.#pieces);
    this.#pieces = [];
    return text;
  }
}
