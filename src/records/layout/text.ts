import { detailsOf, type About, type Counted, type Field } from './field';
import { countedFrom } from './extent';
import type { RecordPlace } from './record-place';

const decoder = new TextDecoder();

/** UTF-8 text without zero bytes and without white space at either end. The end of the data may truncate it. */
export function text<R = unknown>(offset: number, bytes: Counted<R>, about?: About): Field<string, R> {
  return {
    read(place, at) {
      const stored = bytesAt(place, at + offset, countedFrom(bytes, place, at));
      return decoder.decode(stored.filter((byte) => byte !== 0)).trim();
    },
    end: (place, at) => offset + countedFrom(bytes, place, at),
    column: { type: 'Text', ...detailsOf(about) },
  };
}

/** A copy of the stored bytes. The end of the data may truncate it. */
export function rawBytes<R = unknown>(
  offset: number,
  bytes: Counted<R>,
  about?: About,
): Field<Uint8Array, R> {
  return {
    read: (place, at) => bytesAt(place, at + offset, countedFrom(bytes, place, at)).slice(),
    end: (place, at) => offset + countedFrom(bytes, place, at),
    column: { type: 'RawBytes', ...detailsOf(about) },
  };
}

function bytesAt({ view, end }: RecordPlace, at: number, length: number): Uint8Array {
  const start = Math.min(at, end);
  return new Uint8Array(view.buffer, view.byteOffset + start, Math.max(0, Math.min(length, end - start)));
}
