import { nmeaChecksum } from './checksums';
import type { ParserStream } from './types';

/** Sends the pieces through a reply parser and returns its values; fails as the reply fails. */
export async function readReply(
  parser: ParserStream,
  pieces: Iterable<string | Uint8Array>,
): Promise<unknown[]> {
  const writer = parser.writable.getWriter();
  const encoder = new TextEncoder();
  for (const piece of pieces) {
    const bytes = typeof piece === 'string' ? encoder.encode(piece) : piece;
    writer.write(bytes).catch(() => {}); // the reply fails with the same error
  }
  const values: unknown[] = [];
  const reader = parser.readable.getReader();
  for (let next = await reader.read(); !next.done; next = await reader.read()) values.push(next.value);
  return values;
}

/** The lines as the instrument sends them, framed or plain. */
export function replyText(lines: readonly string[], useNMEA = false): string {
  const frame = (line: string) => `$PKRV,${line}*${nmeaChecksum(`PKRV,${line}`)}`;
  return lines.map((line) => `${useNMEA ? frame(line) : line}\r\n`).join('');
}
