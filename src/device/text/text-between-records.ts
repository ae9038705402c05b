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

/** Removes the records from a link's data, to find answers between them: letters within a record are not an answer. */
export class TextBetweenRecords {
  #pieces: Uint8Array[] = [];
  #cutter = this.#createCutter();
  #addedBytes = 0;
  /** `#addedBytes` at the last call of `giveUpStalledRecord`. */
  #checkedBytes = 0;
  /** The number of intact records so far. */
  recordCount = 0;

  /** Returns the bytes between the chunk's records; often empty. */
  read(chunk: Uint8Array): Bytes {
    this.#addedBytes += chunk.length;
    this.#cutter.add(chunk);
    return this.#takeText();
  }

  /** The last bytes look like the beginning of a record. */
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

  /** Gives up an unfinished record if no more bytes have arrived since the last call. */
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
