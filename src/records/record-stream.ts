import { promiseWithTimeout, type ParserStream } from '../protocol';
import { RecordQueueReader, type RecordReaderOptions } from './record-queue-reader';
import type { RecordClass, RecordClassMap, RecordFrame } from './types';

export interface RecordStreamOptions<Item> extends RecordReaderOptions<Item> {
  /** Milliseconds that each read may take; without it a read waits for ever. */
  readonly timeout?: number;
}

/**
 * A sink for bytes in pieces of any size and a source of the records in them. Its two ends live apart:
 * closing the sink neither closes nor fails the source, whose reader stops by cancelling it.
 */
export function createRecordStream<Item>(options: RecordStreamOptions<Item>): ParserStream<Item> {
  const reader = new RecordQueueReader(options);
  const { timeout } = options;
  return {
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
  const classes = Object.entries(dataTypes).map(([name, recordClass]) => ({ name, class: recordClass }));

  /** The first class of the id; among several versions that of the given one. */
  function id2dataClass(id: number, version?: number): NamedClass | null {
    const candidates: NamedClass[] = [];
    for (const candidate of classes) {
      if (candidate.class.isAbstract || !candidate.class.validIds.includes(id)) continue;
      if (version === undefined || candidate.class.version === undefined) return candidate;
      candidates.push(candidate);
    }
    if (candidates.length === 1) return candidates[0];
    return candidates.find((candidate) => candidate.class.version === version) ?? null;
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
    parser: ({ timeout }: { readonly timeout?: number } = {}): ParserStream<RecordFrame> =>
      createRecordStream({ dataParser: frameOf, validator: lengthOfRecord, validHeaderLength, timeout }),
  };
}
