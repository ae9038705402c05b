import { detailsOf, type About, type Counted, type Field, type RecordBytes } from './field';
import { countedFrom } from './extent';

const decoder = new TextDecoder();

/** UTF-8 text without its zero bytes and without white space at its ends. It may be cut short by the end of the data. */
export function text<R = unknown>(
  offset: number,
  bytes: Counted<R>,
  about?: About,
): Field<string, R & RecordBytes> {
  return {
    read(record, at) {
      const data = record._dataView;
      const start = Math.min(at + offset, data.byteLength);
      const length = Math.min(countedFrom(bytes, record, at), data.byteLength - start);
      const stored = new Uint8Array(data.buffer, data.byteOffset + start, length);
      return decoder.decode(stored.filter((byte) => byte !== 0)).trim();
    },
    end: (record, at) => offset + countedFrom(bytes, record, at),
    column: { type: 'Text', ...detailsOf(about) },
  };
}
