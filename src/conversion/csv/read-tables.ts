import type { ConversionRequest } from '../messages';
import type { Reading } from '../input/read-records';
import { readSelected } from '../input/read-selected';
import type { RecordKind } from '../input/record-kind';
import { CsvTable } from './csv-table';

/**
 * Calls `visit` with each record and the table of its id. If records differ in length, a first pass over the files
 * finds the longest, so that every value is below its heading.
 */
export async function readTables(
  { files, cfg, sensorConfig, idsOfDifferentLength }: ConversionRequest,
  visit: (table: CsvTable, kind: RecordKind, idx: number) => void,
  { signal, onChunk = () => {} }: Reading,
): Promise<void> {
  const tables: CsvTable[] = [];
  const tableOf = (id: number, kind: RecordKind) =>
    (tables[id] ??= new CsvTable(id, kind, cfg.level, { ...cfg, sensorConfig }));

  const isWanted = (id: number) => cfg.validDatasetIds.length === 0 || cfg.validDatasetIds.includes(id);
  const measured = idsOfDifferentLength.filter(isWanted);
  const share = measured.length > 0 ? 0.5 : 1;
  if (measured.length > 0) {
    await readSelected(
      files,
      { ...cfg, validDatasetIds: measured },
      (kind, id) => tableOf(id, kind).fit(kind),
      { signal, onChunk: (fraction) => onChunk(fraction * share) },
    );
  }
  await readSelected(files, cfg, (kind, id, idx) => visit(tableOf(id, kind), kind, idx), {
    signal,
    onChunk: (fraction) => onChunk(1 - share + fraction * share),
  });
}
