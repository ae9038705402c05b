/*
 * Builds the summary of a recording while a scan passes its records one at a time. Each record is
 * counted under its id, checked for a configuration text and, if intact, measured for length, time
 * and pressure. The objects in the content list are the ones that later records keep updating, so
 * the result can be taken at any point without a final pass. Reading values is slow or can fail,
 * so readability is remembered by record length and failed reads count as missing values.
 */
import {
  ConfigurationSearch,
  ExportLevel,
  type ColumnReader,
  type ExportColumn,
  type RecordCutter,
  type SensorConfigTree,
} from '../../records';
import { emptyFileMeta } from '../empty-file-meta';
import { RecordKinds, type RecordKind } from '../input/record-kind';
import type { DatasetSummary, FileMeta } from '../messages';
import { selectExportColumns } from '../select-columns';
import { isTransformableDatasetId } from '../velocities';
import { PressureSeries } from './pressure-series';

interface Configuration {
  readonly text: string;
  readonly tree: SensorConfigTree | undefined;
}

/** Collects the metadata that the page shows of a recording, record by record. */
export class RecordCounter {
  readonly #kinds = new RecordKinds();
  readonly #ignored: ReadonlySet<number>;
  /**
   * Indexed by record id, which is a single byte, so 256 places cover every id.
   */
  readonly #summaries: (Summary | undefined)[] = new Array(256);
  readonly #content: DatasetSummary[] = [];
  readonly #pressure = new PressureSeries();
  #earliest = Infinity;
  #latest = -Infinity;
  readonly #configurations = new ConfigurationSearch('first');
  #configuration: Configuration | undefined;

  constructor(ignoredIds: readonly number[]) {
    this.#ignored = new Set(ignoredIds);
  }

  /** @param isCut the file ends before the record does */
  add(found: RecordCutter, isCut: boolean): void {
    const { bytes, start, isIntact } = found;
    const id = bytes[start + 2];
    // Ignored ids leave before anything else, so they affect neither the time range nor the
    // pressure, and a configuration in them is not found.
    if (this.#ignored.has(id)) return;
    const kind = this.#kinds.at(found);
    const summary = (this.#summaries[id] ??= this.#begin(id, kind));
    summary.shown.count++;
    if (this.#configurations.finds(found)) this.#keepConfiguration(kind);
    // The checksum alone is not enough: the kind must also belong to the files.
    const canMeasure = isIntact && kind.isOfFiles;
    if (canMeasure) this.#measure(kind, summary);
    // A cut record stays in `count` but is not invalid. Any other record is invalid if it is
    // damaged, not of these files, or intact but too short to read.
    if (!isCut && !(canMeasure && summary.canRead(kind))) summary.shown.nInvalid++;
  }

  result(): Omit<FileMeta, 'fileOrder' | 'filesWithoutRecords'> {
    const text = this.#configuration?.text ?? '';
    return {
      content: this.#content,
      // Some instruments put a byte before the text.
      stringData: text.replace(/^[^ -~]/, ''),
      sensorConfig: this.#configuration?.tree ?? emptyFileMeta.sensorConfig,
      pressureData: this.#pressure.points(),
      range: this.#earliest <= this.#latest ? [new Date(this.#earliest), new Date(this.#latest)] : [],
    };
  }

  #begin(id: number, kind: RecordKind): Summary {
    const summary = new Summary(id, kind);
    // Shares the object instead of copying it, so later counts appear in the list. The order of
    // the list is that of first appearance.
    this.#content.push(summary.shown);
    return summary;
  }

  /** Not for damaged records: the time of a damaged record can consist of bytes of the next file. */
  #measure(kind: RecordKind, summary: Summary): void {
    // Comes before the time check, so that records without a time also take part in the comparison
    // of lengths.
    summary.compareLength(kind);
    const time = kind.time();
    if (time === undefined) return;
    if (time < this.#earliest) this.#earliest = time;
    if (time > this.#latest) this.#latest = time;
    // Pressure is kept only together with a time, since each point needs both.
    const pressure = summary.pressureIn(kind);
    if (pressure !== undefined) this.#pressure.add(time, pressure);
  }

  #keepConfiguration(kind: RecordKind): void {
    const record = kind.record as RecordKind['record'] & {
      string: string;
      sensorConfigTree?: SensorConfigTree;
    };
    this.#configuration = { text: record.string, tree: record.sensorConfigTree };
  }
}

/** The summary of one record id. */
class Summary {
  readonly shown: DatasetSummary;
  readonly #hasLists: boolean;
  #length = 0;
  /**
   * Lengths in bytes for which a record of this id has been read successfully.
   */
  readonly #readableLengths = new Set<number>();
  /**
   * The kind for which `#pressure` was chosen; another kind needs a new choice.
   */
  #kind: RecordKind | undefined;
  #pressure: ColumnReader | undefined;

  constructor(id: number, kind: RecordKind) {
    // Values of the first record help to select the columns. That record may be damaged or too
    // short, so a failed read gives undefined instead of ending the scan.
    const columns = selectExportColumns(kind, ExportLevel.all, (path) => readable(() => kind.valueAt(path)));
    const { label, className } = kind.record;
    this.#hasLists = columns.some((column) => isList(column, kind));
    this.shown = {
      count: 0,
      value: id,
      label,
      className,
      supportCoordinateTransformation: isTransformableDatasetId(id),
      nInvalid: 0,
      units: Object.fromEntries(columns.flatMap(({ name, unit }) => (unit ? [[name, unit]] : []))),
      differsInLength: false,
    };
  }

  compareLength({ place }: RecordKind): void {
    const length = place.end - place.start;
    // 0 means that no record was measured yet. The first measured length is the reference: with
    // lengths 100, 100 and 120, the third sets the flag, but only if a column is a list. The flag
    // is never reset.
    if (this.#length === 0) this.#length = length;
    else if (length !== this.#length && this.#hasLists) this.shown.differsInLength = true;
  }

  /** Reading every record would take too long, so records with the same length as a readable one count as readable. */
  canRead(kind: RecordKind): boolean {
    const length = kind.place.end - kind.place.start;
    // Only successes are remembered. A length that failed is tried again with the next record of
    // that length.
    if (!this.#readableLengths.has(length) && kind.isReadable()) this.#readableLengths.add(length);
    return this.#readableLengths.has(length);
  }

  pressureIn(kind: RecordKind): number | undefined {
    // The search runs once per kind object, not per record. It takes the first path that gives a
    // value in this record; if neither does, this kind yields no pressure until another kind has
    // come in between.
    if (kind !== this.#kind) {
      this.#kind = kind;
      this.#pressure = ['pressure', 'pressureData.pressure']
        .map((path) => kind.columnAt(path))
        .find((column) => readable(() => column.read(kind.place)) !== undefined);
    }
    const column = this.#pressure;
    return column && (readable(() => column.read(kind.place)) as number | undefined);
  }
}

function isList({ type, path }: ExportColumn, kind: RecordKind): boolean {
  const isLong =
    type === 'NumArray' || type === 'Matrix' || type === 'ObjectArray' || type === 'ObjectMatrix';
  // A date can have one of these types too, but it is read as a single value and so does not make
  // records differ in length.
  return isLong && !kind.columnAt(path).isDate;
}

/** Returns undefined if the record ends before the value does. */
function readable<T>(read: () => T): T | undefined {
  // Catches every error of the read, not only those of records that are too short.
  try {
    return read();
  } catch {
    return undefined;
  }
}
