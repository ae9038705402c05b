import { answerEndOfLine, type AnswerEndWord } from '../../basics';
import { concatBytes, findCrLf } from '../bytes';
import { nmeaChecksum } from '../checksums';
import type { ParserStream } from '../types';
import { createParserStream } from './parser-stream';

const encoder = new TextEncoder();
const decoder = new TextDecoder();

const nmeaCommandPrefix = encoder.encode('$PKRV,');

/** Maximum number of bytes without a line end. Lines from instruments are far shorter. */
const maxLineLength = 1024 * 1024;

export const decodeText = (bytes: Uint8Array): string => decoder.decode(bytes);

const startsWith = (bytes: Uint8Array, start: Uint8Array): boolean =>
  start.every((byte, index) => bytes[index] === byte);

/** Splits the bytes of a reply into lines and recognizes the last line. */
export class LineParser {
  /** Receives each data line, without its line end and NMEA frame. */
  onData?: (line: Uint8Array) => void;
  /** Receives each complete line as it was sent, without its line end. */
  onChunk?: (rawLine: Uint8Array) => void;
  onEnd?: (token: AnswerEndWord) => void;

  protected hasEnded = false;
  private buffer = new Uint8Array(0);
  private scannedLength = 0;
  private readonly nameNMEA?: Uint8Array;

  constructor(
    private readonly useNMEA = false,
    nameNMEA?: string,
  ) {
    if (nameNMEA !== undefined) this.nameNMEA = encoder.encode(`${nameNMEA},`);
  }

  /** The bytes that have not been processed yet. */
  get data(): Uint8Array {
    return this.buffer;
  }

  /** Not used yet. */
  get dataString(): string {
    return decodeText(this.buffer);
  }

  addBinaryData(bytes: Uint8Array): void {
    this.buffer = concatBytes(this.buffer, bytes);
    this.checkForEnd();
  }

  /** Checks a line with an NMEA frame and returns its content. */
  protected verifyParseNMEA(line: Uint8Array): { data: Uint8Array; hasName: boolean } {
    if (line[0] !== nmeaCommandPrefix[0]) throw new Error('Invalid NMEA line start (missing $)');
    const star = line.length - 3;
    if (line[star] !== 0x2a) throw new Error('Invalid NMEA checksum character (missing *)');
    if (!startsWith(line, nmeaCommandPrefix)) throw new Error('Invalid NMEA banner');
    const digits = decodeText(line.subarray(star + 1));
    if (!/^[\da-f]{2}$/i.test(digits) || parseInt(digits, 16) !== nmeaChecksum(line)) {
      throw new Error('Invalid NMEA checksum');
    }
    const body = line.subarray(nmeaCommandPrefix.length, star);
    const hasName = this.nameNMEA === undefined || startsWith(body, this.nameNMEA);
    return { data: hasName ? body.subarray(this.nameNMEA?.length ?? 0) : body, hasName };
  }

  protected checkForEnd(): void {
    while (this.takeLine());
  }

  /** Processes the next line. Returns false if there is no complete line or the reply has ended. */
  protected takeLine(): boolean {
    if (this.hasEnded) return false;
    const lineEnd = findCrLf(this.buffer, this.scannedLength);
    if (lineEnd === -1) {
      if (this.buffer.length > maxLineLength) throw new Error('The reply contains a line that does not end');
      // The last byte may be a CR whose LF has not arrived yet.
      this.scannedLength = Math.max(0, this.buffer.length - 1);
      return false;
    }
    const rawLine = this.takeBytes(lineEnd + 2).subarray(0, lineEnd);
    this.onChunk?.(rawLine);
    const { data, hasName } = this.useNMEA ? this.verifyParseNMEA(rawLine) : { data: rawLine, hasName: true };
    const token = this.findEndToken(data);
    if (token !== undefined) {
      this.hasEnded = true;
      this.onEnd?.(token);
      return false;
    }
    if (!hasName) throw new Error('Invalid NMEA parameter');
    this.handleLine(data);
    return true;
  }

  protected findEndToken(line: Uint8Array): AnswerEndWord | undefined {
    return answerEndOfLine(line);
  }

  protected takeBytes(length: number): Uint8Array {
    const taken = this.buffer.subarray(0, length);
    this.buffer = this.buffer.subarray(length);
    this.scannedLength = 0;
    return taken;
  }

  protected handleLine(line: Uint8Array): void {
    this.onData?.(line);
  }
}

interface LineParserOptions<Value> {
  /** If true, only the last data line is parsed. Otherwise, every data line is parsed when it arrives. */
  singleLine?: boolean;
  useNMEA?: boolean;
  /** The command keyword that data lines with an NMEA frame must contain. */
  nameNMEA?: string;
  dataParser?: (line: Uint8Array) => Value | undefined;
  onChunk?: (rawLine: Uint8Array) => void;
  timeout?: number;
}

export function createLineParser<Value>(options: LineParserOptions<Value>): ParserStream<Value> {
  const { singleLine, useNMEA, nameNMEA, dataParser, onChunk, timeout } = options;
  return createParserStream<Value>(
    (reply) => {
      const parser = new LineParser(useNMEA, nameNMEA);
      let lastLine: Uint8Array | undefined;
      parser.onChunk = onChunk;
      parser.onData = (line) => {
        if (singleLine) lastLine = line;
        else reply.emit(dataParser?.(line));
      };
      parser.onEnd = (token) => {
        if (lastLine) reply.emit(dataParser?.(lastLine));
        reply.end(token);
      };
      return (bytes) => parser.addBinaryData(bytes);
    },
    { timeoutMs: timeout, kind: 'line' },
  );
}
