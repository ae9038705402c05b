/*
 * Forwards the text lines of a reply as raw bytes, leaving the splitting to `LineParser` and
 * replacing two of its steps.
 */
import type { AnswerEndWord } from '../../basics';
import { concatBytes } from '../bytes';
import type { ParserStream } from '../types';
import { LineParser } from './line-parser';
import { createParserStream } from './parser-stream';

const lineEnd = new Uint8Array([0x0d, 0x0a]);

/** Passes on text lines as bytes, including their line ends. `CONFIRM` does not end these replies. */
export class BinaryCommandParser extends LineParser {
  protected override findEndToken(line: Uint8Array): AnswerEndWord | undefined {
    const token = super.findEndToken(line);
    // For undefined, `takeLine` treats the line as data and carries on with the next one.
    return token === 'CONFIRM' ? undefined : token;
  }

  protected override handleLine(line: Uint8Array): void {
    // `takeLine` has already cut off the CR LF; without it, the receiver could not tell where one
    // line stops.
    this.onData?.(concatBytes(line, lineEnd));
  }
}

export function createBinaryCommandParser({ timeout }: { timeout?: number }): ParserStream<Uint8Array> {
  return createParserStream<Uint8Array>(
    (reply) => {
      const parser = new BinaryCommandParser();
      parser.onData = reply.emit;
      parser.onEnd = reply.end;
      return (bytes) => parser.addBinaryData(bytes);
    },
    { timeoutMs: timeout, kind: 'line' },
  );
}
