/*
 * Collects an upload that arrives in pieces of any size, checks it and replies once. Each call of
 * `take` stops the silence timer, adds its bytes and either starts the timer again or finishes.
 * Bytes after the frame are returned to the caller.
 */
import { crc32 } from 'node:zlib';
import type { Receiver } from './answer';
import { joinBytes, textBytes } from '../bytes';
import type { Clock } from '../clock';

const SILENCE_MS = 1000;
/**
 * The four bytes of the length plus the four of the checksum.
 */
const FRAME_BYTES = 8;

/** Receives length, data and CRC-32. A pause of one second ends the upload as a failure. */
export class UploadReceiver implements Receiver {
  private parts: Uint8Array[] = [];
  private received = 0;
  /**
   * The value 4 means that the length is still unknown. Once read, the total is at least 8, so the
   * two cannot be confused.
   */
  private expected = 4;
  private ended = false;
  private cancelWatch: () => void;

  constructor(
    private readonly clock: Clock,
    private readonly write: (bytes: Uint8Array) => void,
    private readonly accept: (data: Uint8Array) => void,
    /** Sent instead of OK. */
    private readonly answer = 'OK',
  ) {
    this.cancelWatch = this.watch();
  }

  take(bytes: Uint8Array): { done: boolean; rest: Uint8Array } {
    if (this.ended) return { done: true, rest: bytes };
    this.cancelWatch();
    this.parts.push(bytes);
    this.received += bytes.length;
    if (this.received >= 4 && this.expected === 4) {
      // The length may be split over several pieces, so they are joined before it is read. A
      // length of 10 makes the whole frame 18 bytes.
      this.parts = [joinBytes(this.parts)];
      this.expected = readUint32(this.parts[0]!, 0) + FRAME_BYTES;
    }
    if (this.expected === 4 || this.received < this.expected) {
      this.cancelWatch = this.watch();
      return { done: false, rest: new Uint8Array() };
    }
    return { done: true, rest: this.finish() };
  }

  private finish(): Uint8Array {
    const all = joinBytes(this.parts);
    const data = all.slice(4, this.expected - 4);
    const intact = crc32(data) === readUint32(all, this.expected - 4);
    if (intact) this.accept(data);
    this.end(intact ? this.answer : 'FAIL');
    return all.subarray(this.expected);
  }

  private watch(): () => void {
    return this.clock.after(SILENCE_MS, () => this.end('FAIL'));
  }

  private end(word: string): void {
    this.ended = true;
    this.write(textBytes(`${word}\r\n`));
  }
}

/**
 * Reads little-endian. The byte offset matters because `bytes` may be a view into a larger buffer.
 */
const readUint32 = (bytes: Uint8Array, at: number) =>
  new DataView(bytes.buffer, bytes.byteOffset).getUint32(at, true);
