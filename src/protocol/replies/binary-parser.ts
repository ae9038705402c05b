/*
 * Reads a binary download by running the buffer of `LineParser` through a small state machine. The
 * mode goes from the size to the payload, then to the checksum if one is validated, and then to
 * the last line. The payload is taken by count and the rest by line, so a CR LF inside the payload
 * is not read as a line end. The checksum is updated with each piece and compared when its line
 * arrives.
 */
import { crc16, wordSumChecksum, wordSumStart } from '../checksums';
import type { ParserStream } from '../types';
import { decodeText, LineParser } from './line-parser';
import { createParserStream } from './parser-stream';
import { parseReplyNumber } from './parse-reply-number';

export type DownloadValidation = 'none' | 'crc' | 'cks';

type Mode = 'WAITING_SIZE' | 'WAITING_BINARY' | 'WAITING_CHECKSUM' | 'WAITING_OK';

/**
 * Reads a download: a line with the size, that many bytes, a line with the checksum if one was requested, and the last
 * line. `onData` receives the payload in pieces, and all except the last have an even length.
 */
export class BinaryParser extends LineParser {
  private mode: Mode = 'WAITING_SIZE';
  /**
   * Payload bytes still to be passed on; `addChunks` counts this down.
   */
  private missingLength = 0;
  private checksum: number;

  constructor(
    private readonly requestedLength: number | undefined,
    private readonly validation: DownloadValidation,
    useNMEA?: boolean,
    nameNMEA?: string,
  ) {
    super(useNMEA, nameNMEA);
    this.checksum = validation === 'cks' ? wordSumStart : 0;
  }

  protected override checkForEnd(): void {
    // One piece of input can hold the size, the payload and the last line, so steps repeat until
    // one needs more bytes. The mode is read again each time because a step can change it.
    while (this.mode === 'WAITING_BINARY' ? this.addChunks() : this.takeLine());
  }

  /**
   * In `WAITING_OK`, a line that is not an end token is dropped.
   */
  protected override handleLine(line: Uint8Array): void {
    if (this.mode === 'WAITING_SIZE') this.verifyLength(decodeText(line));
    else if (this.mode === 'WAITING_CHECKSUM') this.verifyData(decodeText(line));
  }

  private verifyLength(text: string): void {
    // Text such as `abc` or `-5` becomes NaN. The comparison below is negated because every
    // comparison with NaN is false, so these are rejected along with sizes that are too large.
    const length = /^\s*\d+\s*$/.test(text) ? Number(text) : NaN;
    if (!(length <= (this.requestedLength ?? Number.MAX_SAFE_INTEGER))) {
      const announced = text.slice(0, 40).replace(/[^ -~]/g, '?');
      throw new Error(
        `Got invalid length. Asked for ${this.requestedLength ?? 'all'} bytes but got ${announced} bytes. ` +
          'Download must return less than or equal to what is requested.',
      );
    }
    this.missingLength = length;
    this.mode = 'WAITING_BINARY';
  }

  private verifyData(text: string): void {
    if (parseReplyNumber(text) !== this.checksum) throw new Error('Invalid checksum of data');
    this.mode = 'WAITING_OK';
  }

  /** Passes on the received part of the payload. Returns true if the payload is complete. */
  private addChunks(): boolean {
    const isComplete = this.data.length >= this.missingLength;
    // Clearing the lowest bit keeps two-byte words whole across pieces. With 10 bytes missing and
    // 7 buffered, 6 are passed on and 1 waits; the last 4 follow when 3 more arrive.
    const piece = this.takeBytes(isComplete ? this.missingLength : this.data.length & ~1);
    // A download of size 0 is complete at once and still passes on one empty piece.
    if (piece.length > 0 || isComplete) {
      if (this.validation === 'crc') this.checksum = crc16(piece, this.checksum);
      if (this.validation === 'cks') this.checksum = wordSumChecksum(piece, this.checksum);
      this.missingLength -= piece.length;
      this.onData?.(piece);
    }
    if (isComplete) this.mode = this.validation === 'none' ? 'WAITING_OK' : 'WAITING_CHECKSUM';
    return isComplete;
  }
}

interface BinaryParserOptions<Value> {
  /** Maximum length of the payload. */
  byteLength?: number;
  validate?: DownloadValidation;
  useNMEA?: boolean;
  nameNMEA?: string;
  dataParser: (piece: Uint8Array) => Value;
  onChunk?: (rawLine: Uint8Array) => void;
  timeout?: number;
}

export function createBinaryParser<Value>(options: BinaryParserOptions<Value>): ParserStream<Value> {
  const { byteLength, validate = 'none', useNMEA, nameNMEA, dataParser, onChunk, timeout } = options;
  return createParserStream<Value>(
    (reply) => {
      const parser = new BinaryParser(byteLength, validate, useNMEA, nameNMEA);
      parser.onChunk = onChunk;
      parser.onData = (piece) => reply.emit(dataParser(piece));
      parser.onEnd = reply.end;
      return (bytes) => parser.addBinaryData(bytes);
    },
    { timeoutMs: timeout, kind: 'byte' },
  );
}
