/*
 * Turns two-byte acknowledgements into the end of a reply, either alone or after a payload of
 * known length. Each factory passes a setup function to `createParserStream`; it builds a parser,
 * connects its callbacks to the reply and returns the function that feeds it bytes. Both parsers
 * collect bytes until they can decide, because a pair can arrive split over two pieces. They then
 * report one token through `onEnd` and ignore later bytes.
 */
import type { AnswerEndWord } from '../../basics';
import { concatBytes } from '../bytes';
import type { ParserStream } from '../types';
import { createParserStream } from './parser-stream';

const ACK = 0x06;
const NAK = 0x15;

/**
 * An index past the end gives undefined, which equals no number, so a buffer that is too short is
 * not a pair.
 */
const isPair = (bytes: Uint8Array, position: number, value: number): boolean =>
  bytes[position] === value && bytes[position + 1] === value;

/** Reads an acknowledgement of two bytes. */
export class AckParser {
  onData?: (bytes: Uint8Array) => void;
  onChunk?: (bytes: Uint8Array) => void;
  onEnd?: (token: AnswerEndWord) => void;
  private reply: Uint8Array = new Uint8Array(0);

  addBinaryData(bytes: Uint8Array): void {
    if (this.reply.length >= 2) return;
    this.reply = concatBytes(this.reply, bytes).subarray(0, 2);
    this.checkForEnd();
  }

  private checkForEnd(): void {
    // Any pair other than ACK ACK is an error, so 06 15 fails just as 15 15 does.
    if (this.reply.length === 2) this.onEnd?.(isPair(this.reply, 0, ACK) ? 'OK' : 'ERROR');
  }
}

/** Reads a payload of fixed length, followed by an acknowledgement of two bytes. */
export class BinaryAckParser {
  onData?: (payload: Uint8Array) => void;
  onChunk?: (bytes: Uint8Array) => void;
  onEnd?: (token: AnswerEndWord) => void;
  private buffer: Uint8Array = new Uint8Array(0);
  private hasCheckedStart = false;
  private hasEnded = false;

  constructor(private readonly bytesExpected: number) {}

  addBinaryData(bytes: Uint8Array): void {
    if (this.hasEnded) return;
    this.buffer = concatBytes(this.buffer, bytes);
    this.onChunk?.(bytes);
    // The end is checked first, so a reply that arrives whole is judged by its acknowledgement,
    // even if its payload begins with 15 15.
    this.VerifyEnd();
    this.VerifyStart();
  }

  private VerifyEnd(): void {
    // With 4 bytes expected, nothing is decided before 6 have arrived; the pair is then at
    // positions 4 and 5.
    if (this.buffer.length < this.bytesExpected + 2) return;
    if (isPair(this.buffer, this.bytesExpected, ACK)) {
      this.onData?.(this.buffer.subarray(0, this.bytesExpected));
      this.end('OK');
    } else {
      this.end('ERROR', 'Missing ACK ACK on end');
    }
  }

  /** A refusal has no payload, so it is recognized immediately. */
  private VerifyStart(): void {
    if (this.hasEnded || this.hasCheckedStart || this.buffer.length < 2) return;
    this.hasCheckedStart = true;
    if (isPair(this.buffer, 0, NAK)) this.end('ERROR', 'NACK NACK present at start');
  }

  private end(token: AnswerEndWord, diagnostic?: string): void {
    if (diagnostic) console.warn(diagnostic);
    // Set before the callback, so bytes added from within it are ignored.
    this.hasEnded = true;
    this.onEnd?.(token);
  }
}

export function createAckParser({ timeout }: { timeout?: number }): ParserStream<never> {
  return createParserStream<never>(
    (reply) => {
      const parser = new AckParser();
      parser.onEnd = reply.end;
      return (bytes) => parser.addBinaryData(bytes);
    },
    { timeoutMs: timeout, kind: 'byte' },
  );
}

interface BinaryAckParserOptions<Value> {
  bytesExpected: number;
  timeout?: number;
  dataParser?: (payload: Uint8Array) => Value;
  onChunk?: (bytes: Uint8Array) => void;
}

export function createBinaryAckParser<Value = never>({
  bytesExpected,
  timeout,
  dataParser,
  onChunk,
}: BinaryAckParserOptions<Value>): ParserStream<Value> {
  return createParserStream<Value>(
    (reply) => {
      const parser = new BinaryAckParser(bytesExpected);
      parser.onChunk = onChunk;
      parser.onData = (payload) => reply.emit(dataParser?.(payload));
      parser.onEnd = reply.end;
      return (bytes) => parser.addBinaryData(bytes);
    },
    { timeoutMs: timeout, kind: 'byte' },
  );
}
