import {
  commonHeader,
  ConfigurationSearch,
  placeFor,
  RecordCutter,
  soundHeaders,
  type Framing,
  type RecordPlace,
} from '../../records';
import { calibrationRecordClassFor, type CalibrationRecordClass } from './record-classes';

/** The same object shows all records of a kind, one after the other, so the caller must not keep it. */
export interface FoundRecord {
  readonly id: number;
  readonly recordClass: CalibrationRecordClass;
  readonly place: RecordPlace;
  /** Whether the data matches its checksum. */
  readonly isIntact: boolean;
  /**
   * Whether this is the instrument's configuration. A file that was joined from several has more than one: the last one
   * counts, because it contains the latest settings.
   */
  readonly isConfiguration: boolean;
}

export interface RecordBatch {
  readonly records: Iterable<FoundRecord>;
  /** Number of input bytes that have been read, including those outside of records. */
  readonly bytesRead: number;
}

/** Yields the records with the given ids, even damaged ones, in one batch for each chunk of the input. */
export async function* readRecords(
  stream: ReadableStream<Uint8Array>,
  ids: ReadonlySet<number>,
  signal?: AbortSignal,
): AsyncGenerator<RecordBatch, void, undefined> {
  const cutter = new RecordCutter(headersFor(ids));
  const configurations = new ConfigurationSearch('last');
  const reader = stream.getReader();
  let bytesRead = 0;
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      signal?.throwIfAborted();
      cutter.add(next.value);
      bytesRead += next.value.length;
      yield { records: recordsIn(cutter, configurations, ids), bytesRead };
    }
    cutter.finish();
    yield { records: recordsIn(cutter, configurations, ids), bytesRead };
  } finally {
    reader.cancel().catch(() => {}); // releases the input even if the caller stops early
  }
}

/**
 * Skips the data checksum of records with other ids, which are the largest part of a recording: if another record
 * follows directly, no bytes were lost.
 */
function headersFor(ids: ReadonlySet<number>): Framing {
  return {
    ...soundHeaders,
    isDataIntact: (view, start, end) =>
      (isFollowed(view, start, end) && !ids.has(view.getUint8(start + 2))) ||
      commonHeader.isDataIntact(view, start, end),
  };
}

/** Whether another record seems to begin where this one ends. */
function isFollowed(view: DataView, start: number, end: number): boolean {
  return end < view.byteLength && view.getUint8(end) === view.getUint8(start);
}

interface MutableFoundRecord extends FoundRecord {
  isIntact: boolean;
  isConfiguration: boolean;
}

function* recordsIn(
  cutter: RecordCutter,
  configurations: ConfigurationSearch,
  ids: ReadonlySet<number>,
): Generator<FoundRecord, void, undefined> {
  /** One object for each id and version. */
  const kinds: (MutableFoundRecord | undefined)[] = [];
  while (cutter.next()) {
    const { bytes, start, end } = cutter;
    const id = bytes[start + 2];
    const isConfiguration = configurations.finds(cutter);
    if (!cutter.isWhole || !ids.has(id)) continue;
    const version = bytes[start + bytes[start + 1]];
    const found = (kinds[id * 256 + version] ??= createFoundRecord(id, version));
    found.place.moveTo(bytes, start, end);
    found.isIntact = cutter.isIntact;
    found.isConfiguration = isConfiguration;
    yield found;
  }
}

function createFoundRecord(id: number, version: number): MutableFoundRecord {
  const recordClass = calibrationRecordClassFor(id, version);
  return { id, recordClass, place: placeFor(recordClass), isIntact: false, isConfiguration: false };
}
