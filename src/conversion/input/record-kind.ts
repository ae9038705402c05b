import {
  ExportLevel,
  HeaderedRecord,
  columnReader,
  placeFor,
  type ColumnReader,
  type RecordCutter,
  type RecordObject,
} from '../../records';
import { buildRecordClassLookup } from '../../records/files';

const classFor = buildRecordClassLookup();
type FoundClass = ReturnType<typeof classFor>;

/** Reads the records of one class without copying them. */
export class RecordKind {
  readonly place;
  /** Gives access to the current record. */
  readonly record: RecordObject;
  /**
   * False for the records of the oldest instruments, which have a different header. Files never contain such records,
   * even if an id suggests it.
   */
  readonly isOfFiles: boolean;
  readonly #time: ColumnReader;
  #columns: readonly { readonly level: ExportLevel; readonly reader: ColumnReader }[] | undefined;

  constructor(readonly recordClass: FoundClass) {
    this.place = placeFor<RecordObject>(recordClass);
    this.record = this.place.record;
    this.isOfFiles = this.record instanceof HeaderedRecord;
    this.#time = this.columnAt('dateTime');
  }

  columnAt(path: string): ColumnReader {
    return columnReader(this.recordClass, path);
  }

  valueAt(path: string): unknown {
    return this.columnAt(path).read(this.place);
  }

  /** Whether the record is long enough for all of its values. Correct checksums don't guarantee this. */
  isReadable(level: ExportLevel = ExportLevel.all): boolean {
    this.#columns ??= Object.values(this.recordClass.exportConfig).map((column) => ({
      level: column.level,
      reader: this.columnAt(column.path),
    }));
    try {
      for (const column of this.#columns) if (column.level >= level) column.reader.read(this.place);
      return true;
    } catch {
      return false;
    }
  }

  /** Milliseconds since 1970, or undefined if the record has no time or is too short for it. */
  time(): number | undefined {
    try {
      return this.#time.isDate ? (this.#time.read(this.place) as number) : undefined;
    } catch {
      return undefined;
    }
  }
}

/** Finds the kind of each record and makes the record its current one. */
export class RecordKinds {
  readonly #kinds = new Map<FoundClass, RecordKind>();
  /** The last result for each id. The next record nearly always has the same version and length. */
  readonly #last: ({ version: number; dataSize: number; kind: RecordKind } | undefined)[] = new Array(256);

  at({ bytes, start, end }: RecordCutter): RecordKind {
    const id = bytes[start + 2];
    const dataStart = start + bytes[start + 1];
    const version = dataStart < end ? bytes[dataStart] : 0;
    const dataSize = end - dataStart;
    let last = this.#last[id];
    if (last?.version !== version || last.dataSize !== dataSize) {
      last = { version, dataSize, kind: this.#kindOf(classFor(id, version, dataSize)) };
      this.#last[id] = last;
    }
    last.kind.place.moveTo(bytes, start, end);
    return last.kind;
  }

  #kindOf(recordClass: FoundClass): RecordKind {
    let kind = this.#kinds.get(recordClass);
    if (!kind) this.#kinds.set(recordClass, (kind = new RecordKind(recordClass)));
    return kind;
  }
}
