import { writeBytes } from '../chunked-output';
import type { Converter } from '../converter';
import { readTables } from './read-tables';
import { TextWriter } from './text-writer';

/** Writes the records of one id as a table: a header, then a line for each record. The last line has no line feed. */
export const csvConverter: Converter = async (request, output, { signal, onProgress }) => {
  const text = new TextWriter();
  let hasHeader = false;
  await readTables(
    request,
    (table, kind, idx) => {
      if (!hasHeader) text.text(table.header);
      hasHeader = true;
      table.writeLine(text, kind, idx);
    },
    {
      signal,
      async onChunk(fraction) {
        if (text.length >= writeBytes || fraction === 1) {
          await output.write(text.written);
          text.clear();
        }
        onProgress(fraction);
      },
    },
  );
};
