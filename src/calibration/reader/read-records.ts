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

/** One object shows all records of a kind, one after the other: none may be kept. */
export interface FoundRecord {
  readonly id: number;
  readonly recordClass: CalibrationRecordClass;
  readonly place: RecordPlace;
  /** Whether its data agrees with its checksum. */
  readonly isIntact: boolean;
  /** Of a file that was joined from several, the last one counts: the instrument's latest settings. */
  readonly isConfiguration: boolean;
}

export interface RecordBatch {
  readonly records: Iterable<FoundRecord>;
  /** Bytes of the input so far, whatever they are. */
  readonly bytesRead: number;
}

/** The records of the given ids, damaged ones too, in one batch for each chunk of the input. */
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
    reader.cancel().catch(() => {}); // lets go of the input too when the caller leaves early
  }
}

/**
 * Most of a recording is of no use here. Where the next record follows at once, no bytes of an unwanted one were lost,
 * and its data need no look.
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

interface Shown extends FoundRecord {
  isIntact: boolean;
  isConfiguration: boolean;
}

function* recordsIn(
  cutter: RecordCutter,
  configurations: ConfigurationSearch,
  ids: ReadonlySet<number>,
): Generator<FoundRecord, void, undefined> {
  const kinds: (Shown | undefined)[] = [];
  while (cutter.next()) {
    const { bytes, start, end } = cutter;
    const id = bytes[start + 2];
    const isConfiguration = configurations.finds(cutter);
    if (!cutter.isWhole || !ids.has(id)) continue;
    const version = bytes[start + bytes[start + 1]];
    const shown = (kinds[id * 256 + version] ??= showing(id, version));
    shown.place.moveTo(bytes, start, end);
    shown.isIntact = cutter.isIntact;
    shown.isConfiguration = isConfiguration;
    yield shown;
  }
}

function showing(id: number, version: number): Shown {
  const recordClass = calibrationRecordClassFor(id, version);
  return { id, recordClass, place: placeFor(recordClass), isIntact: false, isConfiguration: false };
}
