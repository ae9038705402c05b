import type { Converter } from '../converter';
import { readTables } from './read-tables';
import type { RecordKind } from '../input/record-kind';
import { lineFeed, type CsvTable } from './csv-table';
import { TextWriter } from './text-writer';
import { UnitsTable } from './units-table';
import { ZipEntry, writeArchive } from './zip-archive';

/** Text is moved from the writer to the ZIP entry in parts of about this size. */
const partBytes = 2 ** 21 - 2 ** 16;

/** Writes a ZIP file with a table for each record id and a table of the units. */
export const csvZipConverter: Converter = async (request, output, { signal, onProgress, onSaving }) => {
  const texts = new Map<CsvTable, EntryText>();
  const unitsTable = new UnitsTable();
  const begin = (table: CsvTable) => {
    const text = new EntryText(table);
    texts.set(table, text);
    unitsTable.add(table.label, table.columns);
    return text;
  };
  await readTables(request, (table, kind, idx) => (texts.get(table) ?? begin(table)).addLine(kind, idx), {
    signal,
    onChunk: onProgress,
  });

  onSaving();
  const entries = entriesOf([...texts.values()]);
  if (request.cfg.includeUnitsFile && !unitsTable.isEmpty) {
    const entry = new ZipEntry('Units.csv');
    entry.add(new TextEncoder().encode(unitsTable.text));
    entries.push(entry);
  }
  await writeArchive(output, entries);
};

/**
 * Sorts the tables by record id. If two tables have the same label, the file name of the second also contains its id.
 */
function entriesOf(texts: readonly EntryText[]): ZipEntry[] {
  const labels = new Set<string>();
  return texts
    .toSorted((one, other) => one.table.id - other.table.id)
    .map((text) => {
      const { label, id } = text.table;
      const entry = text.finish(labels.has(label) ? `${label}_${id}.csv` : `${label}.csv`);
      labels.add(label);
      return entry;
    });
}

/** The text of one table. Every line ends with a line feed. */
class EntryText {
  readonly #text = new TextWriter();
  readonly #entry = new ZipEntry();

  constructor(readonly table: CsvTable) {
    this.#text.text(table.header);
  }

  addLine(kind: RecordKind, idx: number): void {
    this.table.writeLine(this.#text, kind, idx);
    if (this.#text.length >= partBytes) this.#moveToEntry();
  }

  finish(name: string): ZipEntry {
    this.#text.byte(lineFeed);
    this.#moveToEntry();
    this.#entry.name = name;
    return this.#entry;
  }

  #moveToEntry(): void {
    this.#entry.add(this.#text.written);
    this.#text.clear();
  }
}
