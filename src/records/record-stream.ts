import { promiseWithTimeout, type ParserStream } from '../protocol';
import { RecordQueueReader, type RecordReaderOptions } from './record-queue-reader';
import type { RecordClass, RecordClassMap, RecordFrame } from './types';

interface RecordStreamOptions<Item> extends RecordReaderOptions<Item> {
  /** Maximum time for each read, in milliseconds. If undefined, a read waits forever. */
  readonly timeout?: number;
}

export interface RecordStream<Item> extends ParserStream<Item> {
  /**
   * Returns the items that the chunk completes. This replaces the two streams for callers that already have the bytes:
   * for most records, passing an item through a stream takes longer than decoding it. The chunk must not be changed
   * afterwards.
   */
  cut(chunk: Uint8Array): Item[];
  /** To be called after the last chunk. Returns the complete records after the header of an incomplete one. */
  finish(): Item[];
  /** Number of bytes so far that belonged to no record. */
  readonly bytesPassedOver: number;
}

/**
 * Creates a writable stream for chunks of any size and a readable stream of the records in them. The two are
 * independent: closing the writable stream doesn't end the readable one, so its reader has to cancel it.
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

/** Creates the parser for the record classes of one instrument family. */
export function createFamilyParser({
  validHeaderLength,
  dataTypes,
}: {
  readonly validHeaderLength: number | readonly number[];
  readonly dataTypes: RecordClassMap;
}) {
  /** The classes for each id, in the order of `dataTypes`. */
  const classesOfId = new Map<number, NamedClass[]>();
  for (const [name, recordClass] of Object.entries(dataTypes)) {
    for (const id of recordClass.isAbstract ? [] : recordClass.validIds) {
      classesOfId.set(id, [...(classesOfId.get(id) ?? []), { name, class: recordClass }]);
    }
  }

  /**
   * The first class for the id. If there are several: the one for all versions or, if there is none, for this version.
   */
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
