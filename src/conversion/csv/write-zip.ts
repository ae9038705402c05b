import type { Converter } from '../converter';
import { lineFeed } from './write-csv';
import { readTables } from './read-tables';
import type { RecordKind } from '../input/record-kind';
import type { CsvTable } from './csv-table';
import { TextWriter } from './text-writer';
import { UnitsTable } from './units-table';
import { ZipEntry, writeArchive } from './zip-archive';

/** Text is put aside in parts of this size. */
const partBytes = 2 ** 21 - 2 ** 16;

/** An archive with a table for each record id, and one of the units. */
export const writeZip: Converter = async (request, output, { signal, onProgress, onSaving }) => {
  const texts = new Map<CsvTable, EntryText>();
  const units = new UnitsTable();
  const begin = (table: CsvTable) => {
    const text = new EntryText(table);
    texts.set(table, text);
    units.add(table.label, table.columns);
    return text;
  };
  await readTables(request, (table, kind, idx) => (texts.get(table) ?? begin(table)).addLine(kind, idx), {
    signal,
    onChunk: onProgress,
  });

  onSaving();
  const entries = entriesOf([...texts.values()]);
  if (request.cfg.includeUnitsFile && !units.isEmpty) {
    const entry = new ZipEntry('Units.csv');
    entry.add(new TextEncoder().encode(units.text));
    entries.push(entry);
  }
  await writeArchive(output, entries);
};

/** In the order of their ids. Where two have one label, the later one's name tells its id. */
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

/** The lines of one table, each with its line feed. */
class EntryText {
  readonly #text = new TextWriter();
  readonly #entry = new ZipEntry();

  constructor(readonly table: CsvTable) {
    this.#text.text(table.header);
    this.#text.byte(lineFeed);
  }

  addLine(kind: RecordKind, idx: number): void {
    this.table.writeLine(this.#text, kind, idx);
    this.#text.byte(lineFeed);
    if (this.#text.length >= partBytes) this.#putAside();
  }

  finish(name: string): ZipEntry {
    this.#putAside();
    this.#entry.name = name;
    return this.#entry;
  }

  #putAside(): void {
    this.#entry.add(this.#text.written);
    this.#text.clear();
  }
}
