import { concatBytes, crc32 } from '../../protocol';
import { StringData } from '../../records';

/** "cut": the input ends inside a record. "damaged": a record has a wrong checksum or an impossible length. */
export type PackedEnding = 'complete' | 'cut' | 'damaged';

/** Maximum length of a record. Without this limit, a damaged length could load the rest of the file into memory. */
const maxRecordBytes = 64 * 1024 * 1024;

const lengthBytes = 4;
const checksumBytes = 4;

interface Listeners {
  /** The bytes are valid during the call. */
  onRecord(record: Uint8Array): void;
  /** Called if the configuration is damaged or missing. */
  onConfigurationMissing(): void;
}

/**
 * Reads a debug recording: the configuration, which may be missing, as a plain record, then records with their length
 * before them and their CRC-32 after them.
 */
export class PackedRecords {
  records = 0;
  bytesHandled = 0;
  isDamaged = false;
  #isAtStart = true;
  /** Bytes that have not been processed yet. */
  #bytes: Uint8Array = new Uint8Array(0);

  constructor(private readonly listeners: Listeners) {}

  add(chunk: Uint8Array): void {
    this.#bytes = concatBytes(this.#bytes, chunk);
    if (this.#isAtStart && !this.#readConfiguration()) return;
    let end = 0;
    for (let next = this.#recordAt(end); next; next = this.#recordAt(end)) {
      this.listeners.onRecord(next);
      this.records++;
      end += lengthBytes + next.length + checksumBytes;
    }
    this.#handle(end);
  }

  /** Called after the last bytes have been added. */
  finish(): PackedEnding {
    if (this.isDamaged) return 'damaged';
    return this.#isAtStart || this.#bytes.length > 0 ? 'cut' : 'complete';
  }

  #handle(count: number): void {
    this.#bytes = this.#bytes.slice(count);
    this.bytesHandled += count;
  }

  /** Returns false if more bytes are needed. */
  #readConfiguration(): boolean {
    const bytes = this.#bytes;
    if (bytes.length < 10) return false;
    if (StringData.validateHeader(bytes)) {
      const size = StringData.getHeaderSize(bytes) + StringData.getDataSize(bytes);
      if (bytes.length < size) return false;
      const record = bytes.subarray(0, size);
      if (new StringData(record).isValid) this.listeners.onRecord(record);
      else this.listeners.onConfigurationMissing();
      this.#handle(size);
    } else this.listeners.onConfigurationMissing();
    this.#isAtStart = false;
    return true;
  }

  /** Returns undefined if the record is incomplete or damaged. */
  #recordAt(start: number): Uint8Array | undefined {
    const { buffer, byteOffset, length: filled } = this.#bytes;
    if (filled < start + lengthBytes) return undefined;
    const view = new DataView(buffer, byteOffset);
    const length = view.getUint32(start, true);
    const recordStart = start + lengthBytes;
    const recordEnd = recordStart + length;
    if (length <= maxRecordBytes && filled < recordEnd + checksumBytes) return undefined;
    const record = this.#bytes.subarray(recordStart, recordEnd);
    this.isDamaged = length > maxRecordBytes || crc32(record) !== view.getUint32(recordEnd, true);
    return this.isDamaged ? undefined : record;
  }
}
