import { placeFor, RecordCutter, soundHeaders, type RecordObject, type RecordPlace } from '../../records';
import { calibrationRecordClassFor } from './record-classes';

export interface RecordBatch {
  /** One object for each class shows one record after the other: none may be kept. */
  readonly records: Iterable<RecordObject>;
  /** Bytes of the input so far, whatever they are. */
  readonly bytesRead: number;
}

/** The records of the given ids, damaged ones too, in one batch for each chunk of the input. */
export async function* readRecords(
  stream: ReadableStream<Uint8Array>,
  ids: ReadonlySet<number>,
  signal?: AbortSignal,
): AsyncGenerator<RecordBatch, void, undefined> {
  const cutter = new RecordCutter(soundHeaders);
  const reader = stream.getReader();
  let bytesRead = 0;
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      signal?.throwIfAborted();
      cutter.add(next.value);
      bytesRead += next.value.length;
      yield { records: recordsIn(cutter, ids), bytesRead };
    }
    cutter.finish();
    yield { records: recordsIn(cutter, ids), bytesRead };
  } finally {
    reader.cancel().catch(() => {}); // lets go of the input too when the caller leaves early
  }
}

function* recordsIn(
  cutter: RecordCutter,
  ids: ReadonlySet<number>,
): Generator<RecordObject, void, undefined> {
  const places = new Map<number, RecordPlace<RecordObject>>();
  while (cutter.next()) {
    const { bytes, start, end } = cutter;
    const id = bytes[start + 2];
    if (!cutter.isWhole || !ids.has(id)) continue;
    const version = bytes[start + bytes[start + 1]];
    let place = places.get(id * 256 + version);
    if (!place) {
      place = placeFor(calibrationRecordClassFor(id, version));
      // The search has just found it out.
      Object.defineProperty(place.record, 'checkSumOk', { get: () => cutter.isIntact });
      places.set(id * 256 + version, place);
    }
    place.moveTo(bytes, start, end);
    yield place.record;
  }
}
