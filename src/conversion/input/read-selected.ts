import type { ConversionConfig } from '../conversion-config';
import type { InputFile } from '../messages';
import { readRecords, type Reading } from './read-records';
import { RecordKinds, type RecordKind } from './record-kind';

type Selection = Pick<ConversionConfig, 'validDatasetIds' | 'dateRange' | 'level'>;

/**
 * Calls `visit` with each record to convert: intact, with a selected id, and within the selected time. If `visit` fails
 * because the record is too short for its values, the record is skipped, like a damaged one.
 */
export function readSelected(
  files: readonly InputFile[],
  { validDatasetIds, dateRange, level }: Selection,
  visit: (kind: RecordKind, id: number, idx: number) => void,
  reading: Reading,
): Promise<void> {
  const kinds = new RecordKinds();
  const ids = new Set(validDatasetIds);
  const [from = -Infinity, to = Infinity] = dateRange.map(Number);
  const isWithin = (time: number | undefined) => time === undefined || (time >= from && time <= to);
  return readRecords(
    files,
    (found, idx) => {
      const id = found.bytes[found.start + 2];
      if (!found.isIntact || (ids.size > 0 && !ids.has(id))) return;
      const kind = kinds.at(found);
      if (!kind.isOfFiles) return;
      if (dateRange.length > 0 && !isWithin(kind.time())) return;
      try {
        visit(kind, id, idx);
      } catch (error) {
        if (kind.isReadable(level)) throw error;
      }
    },
    reading,
  );
}
