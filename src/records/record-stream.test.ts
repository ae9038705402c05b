/*
 * Feeds built records, mixed with noise and broken checksums, through the parser and checks what
 * comes out. The tests work on three levels: the stream of one instrument family, the lookup of a
 * class by id and version, and the queue underneath, which gets validators simple enough to
 * predict. Several tests share the one `imu` record, so none may change it.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import {
  buildAhrs,
  buildImu,
  buildText,
  frameRecord,
  withWrongDataChecksum,
  withWrongHeaderChecksum,
} from '../../tests/instrument/records';
import { createFamilyParser, createRecordStream, type RecordFrame } from '.';
import { RecordQueueReader } from './record-queue-reader';
import { talvaneDataTypes, talvaneRecordStreamParser } from './talvane';

const imu = buildImu();
const bytesOf = (...parts: (Uint8Array | number[])[]) => Uint8Array.from(parts.flatMap((part) => [...part]));
const fill = (length: number) => new Uint8Array(length);

/** Writes the bytes in chunks and reads the expected number of records. */
async function framesOf(bytes: Uint8Array, pieceLength: number, count: number): Promise<RecordFrame[]> {
  const { readable, writable } = talvaneRecordStreamParser();
  const writer = writable.getWriter();
  for (let start = 0; start < bytes.length; start += pieceLength) {
    // Not awaited: the stream keeps the writes in order and hands over one at a time, as the
    // single-writer rule of the queue demands.
    void writer.write(bytes.subarray(start, start + pieceLength));
  }
  const reader = readable.getReader();
  const frames: RecordFrame[] = [];
  // Stops at `count`, because the readable side doesn't end after the last record and a further
  // read would wait forever.
  while (frames.length < count) frames.push((await reader.read()).value!);
  return frames;
}

/** A reader for the raw records of the Talvane family, like the one in the stream. */
function createReader(callbacks: { onGarbage?: (bytes: Uint8Array) => void; reportPosition?: boolean } = {}) {
  return new RecordQueueReader({
    dataParser: (record, position) => ({ length: record.length, position }),
    // The id is the third byte of the candidate. This validator looks at no checksum.
    validator: (bytes) => (bytes[2] === 130 ? imu.length : -1),
    validHeaderLength: [10, 12],
    ...callbacks,
  });
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('talvaneRecordStreamParser', () => {
  // Six of these parts become frames. The noise looks like the start of an IMU header (header size
  // 10, id 130), yet `imu` right behind it must be found. AHRS version 3 is measured by the first
  // class for id 210, but no class has its version, so its name is Unknown.
  const stream = bytesOf(
    [0x00, 0xa5, 0x0a, 0x82], // a sync byte in noise
    imu,
    withWrongHeaderChecksum(buildAhrs()),
    frameRecord(100, Uint8Array.from([1, 2, 3])), // not a record of this family
    buildText('OK\r\n'),
    withWrongDataChecksum(imu),
    buildAhrs({ version: 1 }),
    buildImu({ headerSize: 12 }),
    buildAhrs({ version: 3 }),
    fill(12),
  );

  it.each([1, 7, 64, stream.length])('finds every record in chunks of %i bytes', async (pieceLength) => {
    const frames = await framesOf(stream, pieceLength, 6);
    expect(frames.map(({ className, classId }) => [className, classId])).toEqual([
      ['ImuData', 130],
      ['StringData', 160],
      ['ImuData', 130],
      ['AhrsDataV1', 210],
      ['ImuData', 130],
      ['Unknown', 210],
    ]);
    expect(frames[0].data).toEqual(imu);
    // A wrong data checksum doesn't stop a record from being cut out, so callers have to check
    // `isValid`.
    expect(new talvaneDataTypes.ImuData(frames[2].data).isValid).toBe(false);

    // `cut` doesn't use `this`, so it works when taken off the object.
    const { cut } = talvaneRecordStreamParser();
    const pieces = Array.from({ length: Math.ceil(stream.length / pieceLength) }, (_, index) =>
      stream.slice(index * pieceLength, (index + 1) * pieceLength),
    );
    expect(pieces.flatMap(cut)).toEqual(frames);
  });

  it('copies the bytes of its frames', async () => {
    // A Buffer is the harder case, because its `slice` shares memory while that of a Uint8Array
    // copies.
    const chunk = Buffer.from(bytesOf(imu, fill(12)));
    const [frame] = await framesOf(chunk, chunk.length, 1);
    chunk.fill(0);
    expect(frame.data).toEqual(imu);
  });

  it('rejects a read that takes too long', async () => {
    vi.useFakeTimers();
    const read = talvaneRecordStreamParser({ timeout: 1000 }).readable.getReader().read();
    // Attached before the clock moves, so that the rejection finds a handler.
    const failure = expect(read).rejects.toThrow('Error: Timed out after 1000 ms.');
    await vi.advanceTimersByTimeAsync(1000);
    await failure;
  });
});

describe('createFamilyParser', () => {
  const { id2dataClass } = createFamilyParser({ validHeaderLength: 12, dataTypes: talvaneDataTypes });

  // Without a version, 210 gives the first class in table order. An id with a single class ignores
  // the version, as 130 does with 9.
  it.each([
    [210, undefined, 'AhrsDataV1'],
    [210, 2, 'AhrsDataV2'],
    [210, 3, undefined],
    [220, 1, 'InsDataV2'],
    [130, 9, 'ImuData'],
    [100, 1, undefined],
  ])('reads id %i in version %s with %s', (id, version, name) => {
    expect(id2dataClass(id, version)?.name).toBe(name);
  });
});

describe('RecordQueueReader', () => {
  it('reports the bytes that it passed over once, and the position of each record', async () => {
    const garbage: number[] = [];
    const reader = createReader({ onGarbage: (bytes) => garbage.push(...bytes), reportPosition: true });
    // The 0xa5 opens a candidate whose third byte is 5, not 130, so it counts as garbage and the
    // first record starts at 5.
    const bytes = bytesOf([1, 2, 0xa5, 4, 5], imu, [6, 7], imu, fill(12));
    for (const byte of bytes) await reader.addBinaryData(Uint8Array.of(byte));
    expect(garbage).toEqual([1, 2, 0xa5, 4, 5, 6, 7, ...fill(12)]);
    expect((await reader.read()).position).toBe(5);
    expect((await reader.read()).position).toBe(5 + imu.length + 2);
  });

  it('returns a short record as soon as more bytes follow it', async () => {
    const reader = new RecordQueueReader({
      dataParser: (record) => record.length,
      validator: () => 12,
      validHeaderLength: [10, 12],
    });
    const read = reader.read();
    const arrived = vi.fn();
    void read.then(arrived);
    // These are 12 bytes, but a candidate is judged only once max(10, 12) + 1 = 13 bytes are
    // there.
    await reader.addBinaryData(frameRecord(160, Uint8Array.of(0x10, 0x20)));
    expect(arrived).not.toHaveBeenCalled();
    await reader.addBinaryData(Uint8Array.of(0));
    expect(await read).toBe(12);
  });

  it('makes the writer wait at 128 queued records, until there are fewer than 64', async () => {
    const reader = createReader();
    for (let count = 0; count < 128; count++) await reader.addBinaryData(imu);
    const written = vi.fn();
    const write = reader.addBinaryData(imu).then(written);
    await expect(reader.addBinaryData(imu)).rejects.toThrow(
      'A writer is already waiting, must be single writer',
    );
    // This leaves 128 - 64 = 64 records, which is not below the limit. The next read leaves 63 and
    // releases the writer.
    for (let count = 0; count < 64; count++) await reader.read();
    // Gives a writer that was released too early the turn it needs to call `written`.
    await Promise.resolve();
    expect(written).not.toHaveBeenCalled();
    await reader.read();
    await write;
    expect(written).toHaveBeenCalled();
  });
});

describe('createRecordStream', () => {
  it('continues after a failure with the next chunk', async () => {
    const report = vi.spyOn(console, 'error').mockImplementation(() => {});
    let failures = 1;
    const { readable, writable } = createRecordStream({
      dataParser: (record) => record.length,
      validator: () => imu.length,
      validHeaderLength: 12,
      // Runs before the cutter gets the chunk, so the first `imu` is lost whole and leaves no
      // partial record behind.
      onChunk: () => {
        if (failures-- > 0) throw new Error('broken');
      },
    });
    const writer = writable.getWriter();
    await writer.write(imu);
    expect(report).toHaveBeenCalled();
    void writer.write(bytesOf(imu, fill(13)));
    expect((await readable.getReader().read()).value).toBe(imu.length);
  });
});
