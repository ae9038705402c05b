import { promiseWithTimeout, type ParserStream } from '../protocol';
import { RecordQueueReader, type RecordReaderOptions } from './record-queue-reader';
import type { RecordClass, RecordClassMap, RecordFrame } from './types';

interface RecordStreamOptions<Item> extends RecordReaderOptions<Item> {
  /** Milliseconds that each read may take; without it a read waits for ever. */
  readonly timeout?: number;
}

export interface RecordStream<Item> extends ParserStream<Item> {
  /**
   * In place of the two streams, for whoever has the bytes at hand and gives them away: the items that the chunk
   * completes. A stream costs more for each item than most records do.
   */
  cut(chunk: Uint8Array): Item[];
  /** After the last chunk: the whole records behind one that never got complete. */
  finish(): Item[];
  /** How many bytes so far belonged to no record. */
  readonly bytesPassedOver: number;
}

/**
 * A sink for bytes in pieces of any size and a source of the records in them. Its two ends live apart:
 * closing the sink neither closes nor fails the source, whose reader stops by cancelling it.
 */
export function createRecordStream<Item>(options: RecordStreamOptions<Item>): RecordStream<Item> {
  const reader = new RecordQueueReader(options);
  const { timeout } = options;
  return {
    cut: (chunk) => reader.cut(chunk),
    finish: () => reader.finish(),
    get bytesPassedOver() {
      return reader.bytesPassedOver;
    },
    writable: new WritableStream<Uint8Array>(
      { write: (chunk) => reader.addBinaryData(chunk).catch((error: unknown) => console.error(error)) },
      new ByteLengthQueuingStrategy({ highWaterMark: 4096 }),
    ),
    readable: new ReadableStream<Item>(
      {
        async pull(controller) {
          const item = reader.read();
          controller.enqueue(await (timeout === undefined ? item : promiseWithTimeout(timeout, item)));
        },
      },
      new CountQueuingStrategy({ highWaterMark: 1 }),
    ),
  };
}

interface NamedClass {
  readonly name: string;
  readonly class: RecordClass;
}

/** Binds the framer to the record classes of one instrument family. */
export function createFamilyParser({
  validHeaderLength,
  dataTypes,
}: {
  readonly validHeaderLength: number | readonly number[];
  readonly dataTypes: RecordClassMap;
}) {
  /** In the order of the map. */
  const classesOfId = new Map<number, NamedClass[]>();
  for (const [name, recordClass] of Object.entries(dataTypes)) {
    for (const id of recordClass.isAbstract ? [] : recordClass.validIds) {
      classesOfId.set(id, [...(classesOfId.get(id) ?? []), { name, class: recordClass }]);
    }
  }

  /** The first class of the id; among several versions that of the given one. */
  function id2dataClass(id: number, version?: number): NamedClass | null {
    const candidates = classesOfId.get(id) ?? [];
    if (version === undefined || candidates.length === 1) return candidates[0] ?? null;
    const withVersion = (wanted?: number) =>
      candidates.find((candidate) => candidate.class.version === wanted);
    return withVersion(undefined) ?? withVersion(version) ?? null;
  }

  function lengthOfRecord(bytes: Uint8Array): number {
    const recordClass = id2dataClass(bytes[2])?.class;
    if (!recordClass?.validateHeader(bytes)) return -1;
    const length = recordClass.getHeaderSize(bytes) + recordClass.getDataSize(bytes);
    return Number.isNaN(length) ? -1 : length;
  }

  function frameOf(data: Uint8Array): RecordFrame {
    const classId = data[2];
    const version = data[data[1]];
    return { className: id2dataClass(classId, version)?.name ?? 'Unknown', classId, data };
  }

  return {
    id2dataClass,
    parser: ({ timeout }: { readonly timeout?: number } = {}): RecordStream<RecordFrame> =>
      createRecordStream({ dataParser: frameOf, validator: lengthOfRecord, validHeaderLength, timeout }),
  };
}
