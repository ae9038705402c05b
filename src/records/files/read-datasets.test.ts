/*
 * Runs the whole way from a byte stream to record objects, with input that real files may contain:
 * stray bytes, damaged headers, truncated records and chunks that end anywhere. The helpers turn a
 * byte array into a stream, read it to the end and reduce the entries to class names. The
 * remaining groups check the header reader and the class lookup on their own.
 */
import { afterEach, beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest';
import {
  buildAhrs,
  buildImu,
  buildText,
  frameRecord,
  withWrongDataChecksum,
  withWrongHeaderChecksum,
} from '../../../tests/instrument/records';
import { DataRecord, readRecordHeader, UnknownRecord, type RecordClass } from '..';
import { talvaneDataTypes } from '../talvane';
import {
  allDataTypes,
  buildRecordClassLookup,
  DatasetSplitter,
  readDatasets,
  type DatasetProgress,
  type DatasetReadOptions,
} from '.';

const bytesOf = (...parts: (Uint8Array | number[])[]) => Uint8Array.from(parts.flatMap((part) => [...part]));

/**
 * Hands out one piece for each pull, and closes at the pull after the last one. Small pieces make
 * headers and data straddle chunk borders.
 */
function streamOf(bytes: Uint8Array, pieceLength = bytes.length): ReadableStream<Uint8Array> {
  let start = 0;
  return new ReadableStream({
    pull(controller) {
      if (start >= bytes.length) return controller.close();
      controller.enqueue(bytes.subarray(start, start + pieceLength));
      start += pieceLength;
    },
  });
}

async function read(bytes: Uint8Array, options?: DatasetReadOptions, pieceLength?: number) {
  const entries: DatasetProgress[] = [];
  for await (const entry of readDatasets(streamOf(bytes, pieceLength), options)) entries.push(entry);
  return entries;
}

const classNames = (entries: DatasetProgress[]) => entries.map(({ dataset }) => dataset.className);

/**
 * Replaced before each test, so that a test can also prove that nothing was logged.
 */
let warnings: MockInstance;
beforeEach(() => {
  warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('readDatasets', () => {
  // Its length doesn't fit in 16 bits, and with small chunks it spans many of them.
  const longRecord = frameRecord(160, new Uint8Array(70_000).fill(0x41));
  // Three stretches belong to no record: the 3 bytes at the start, the record with the wrong
  // header checksum, and the 3 bytes that only begin like a header. Id 99 has no class but is a
  // complete record, so it is returned as Unknown.
  const file = bytesOf(
    [0xa5, 0xa5, 0x0a],
    buildImu(),
    withWrongHeaderChecksum(buildImu()),
    frameRecord(99, Uint8Array.of(1)),
    longRecord,
    [0xa5, 11, 130],
    buildAhrs(),
    buildText('OK'),
  );

  it.each([1, 13, 1000, file.length])('finds every record in chunks of %i bytes', async (pieceLength) => {
    const entries = await read(file, undefined, pieceLength);
    expect(classNames(entries)).toEqual(['ImuData', 'Unknown', 'StringData', 'AhrsDataV2', 'StringData']);
    expect(entries[2].dataset.rawData).toHaveLength(70_000);
    expect(warnings).not.toHaveBeenCalled();
  });

  it('counts the records that it leaves out, but no bytes between records', async () => {
    const imu = buildImu();
    const size = 2 + 2 * imu.length + buildAhrs().length;
    const entries = await read(bytesOf([1, 2], imu, buildAhrs(), imu), { validDatasetIds: [130], size });
    // The record in the middle is left out but still takes index 1, so the second entry has index
    // 2. The two stray bytes at the start don't count as read, which is why progress ends just
    // below 1.
    expect(entries.map(({ idx, bytesRead }) => [idx, bytesRead])).toEqual([
      [0, imu.length],
      [2, size - 2],
    ]);
    expect(entries[1].progress).toBe((size - 2) / size);
  });

  it('counts the bytes that it passed over', async () => {
    const splitter = new DatasetSplitter();
    // The empty loop drains the stream; the count is final only after the splitter's flush.
    for await (const _ of streamOf(file, 100).pipeThrough(splitter));
    expect(splitter.bytesPassedOver).toBe(3 + buildImu().length + 3);
  });

  it('finds the records after a truncated one', async () => {
    const truncated = buildAhrs().subarray(0, 60);
    // Only the header of a record that announces 5000 bytes. The records behind it could be its
    // data, so they can be told apart only when the input ends.
    const announcesMuch = frameRecord(160, new Uint8Array(5000)).subarray(0, 10);
    expect(classNames(await read(bytesOf(announcesMuch, buildImu(), buildText('OK'), truncated)))).toEqual([
      'ImuData',
      'StringData',
    ]);
    // The 70 bytes are the 10 of the lone header and the 60 of the truncated record.
    expect(warnings).toHaveBeenCalledExactlyOnceWith(
      'transformer buffer unexpectedly not empty at flush, buffer length:',
      70,
    );
  });

  it('does not wait for a record that is longer than any real one', async () => {
    const header = Uint8Array.of(0xa5, 12, 35, 0, 0xff, 0xff, 0xff, 0xff, 0, 0, 0, 0);
    // The header gets a correct checksum, so that its announced length of 0xffffffff is the only
    // reason to reject it.
    new DataView(header.buffer).setUint16(10, DataRecord.calcCheckSum(header, 0, 10), true);
    const bytes = bytesOf(header, buildImu());
    // The stream never ends, so a reader that waited for the announced bytes, or for the end of
    // the input, would hang here.
    const endless = new ReadableStream<Uint8Array>({ pull: (controller) => controller.enqueue(bytes) });
    for await (const { dataset } of readDatasets(endless)) {
      expect(dataset.className).toBe('ImuData');
      break;
    }
  });

  it('treats wrong checksums as the options say', async () => {
    const bytes = bytesOf(withWrongDataChecksum(buildImu()), buildAhrs());
    // Without options, a record with a wrong data checksum is returned like any other, and nothing
    // is logged.
    expect(classNames(await read(bytes))).toEqual(['ImuData', 'AhrsDataV2']);
    expect(classNames(await read(bytes, { invalidAction: 'skip' }))).toEqual(['AhrsDataV2']);
    expect(warnings).not.toHaveBeenCalled();
    expect(classNames(await read(bytes, { invalidAction: 'log' }))).toEqual(['ImuData', 'AhrsDataV2']);
    expect(warnings.mock.calls[0][0]).toBe('Checksum error for dataset:');
    await expect(read(bytes, { invalidAction: 'error' })).rejects.toThrow(
      'Checksum error for dataset: ImuData',
    );
  });

  it('returns only records within a time range, and all records without a time', async () => {
    const [from, to] = [1_000_000, 2_000_000];
    // One record just outside and one exactly on each limit: both limits belong to the range.
    // Indexes 4 and 5 are the text and the short record, which are kept because they have no time
    // to compare.
    const bytes = bytesOf(
      ...[from - 1, from, to, to + 1].map((time) => buildImu({ time })),
      buildText('OK'),
      frameRecord(130, Uint8Array.of(1)), // too short to contain its time
    );
    const entries = await read(bytes, { dateRange: [new Date(from), new Date(to)] });
    expect(entries.map(({ idx }) => idx)).toEqual([1, 2, 4, 5]);
  });

  it('stops when it is aborted, and releases the input if its caller stops early', async () => {
    const abortController = new AbortController();
    const aborted = readDatasets(streamOf(file, 100), { abortController });
    // An async generator runs nothing before its first next(), so this makes sure that reading is
    // under way when the abort comes.
    await aborted.next();
    abortController.abort();
    await expect(
      (async () => {
        for await (const _ of aborted);
      })(),
    ).rejects.toMatchObject({ name: 'AbortError' });

    const cancel = vi.fn();
    const endless = new ReadableStream<Uint8Array>({
      pull: (controller) => controller.enqueue(buildImu()),
      cancel,
    });
    for await (const _ of readDatasets(endless)) break;
    // Leaving the loop ends the generator, but the cancellation may reach the source only later,
    // so the test waits for it.
    await vi.waitFor(() => expect(cancel).toHaveBeenCalled());
  });
});

describe('readRecordHeader', () => {
  it('reads both headers', () => {
    expect(readRecordHeader(bytesOf([1], buildImu()), 1)).toMatchObject({
      header_size: 10,
      id: 130,
      version: 1,
    });
    // The version is the first byte after the header, here the 7 that fills the data.
    const long = frameRecord(35, new Uint8Array(70_000).fill(7), { headerSize: 12 });
    expect(readRecordHeader(long)).toMatchObject({ header_size: 12, data_size: 70_000, version: 7 });
  });

  it.each([
    ['a header of another size', Uint8Array.of(0xa5, 11, ...new Uint8Array(20))],
    ['a header without the version after it', buildImu().subarray(0, 10)],
  ])('returns undefined for %s', (_, bytes) => {
    expect(readRecordHeader(bytes)).toBeUndefined();
  });
});

describe('buildRecordClassLookup', () => {
  // Version 7 of id 210 has no class, so the first class for the id is used. Text has no version:
  // 65 is the letter A, read from the place where other records have theirs.
  it.each([
    [210, 1, 'AhrsDataV1'],
    [210, 2, 'AhrsDataV2'],
    [210, 7, 'AhrsDataV1'],
    [220, 1, 'InsDataV2'],
    [160, 65, 'StringData'],
  ])('reads id %i in version %i with %s', (id, version, name) => {
    expect(buildRecordClassLookup()(id, version)).toBe(allDataTypes[name]);
  });

  it('finds the first of several classes for an id, and UnknownRecord if there is none', () => {
    const { ImuData, MagnetometerData } = talvaneDataTypes;
    // The subclass gets its own validIds, which hides the inherited list and leaves
    // MagnetometerData as it was.
    const alsoImu = Object.assign(class extends MagnetometerData {}, { validIds: [130] }) as RecordClass;
    const lookup = buildRecordClassLookup({ ImuData, alsoImu });
    expect(lookup(130)).toBe(ImuData);
    expect(lookup(99)).toBe(UnknownRecord);
  });
});
