/*
 * Tests how records are found in damaged, divided and truncated input. A recording of several
 * record types loses bytes at every possible position, and both the live parser and the file
 * reader must still return exactly the records that stayed complete. Two further tests use
 * `RecordCutter` directly, to check when it lets go of a chunk's memory and how it counts bytes.
 * Records are compared as hex strings.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  buildAhrs,
  buildImu,
  buildMagnetometer,
  buildText,
  withWrongDataChecksum,
} from '../../tests/instrument/records';
import { RecordCutter, soundHeaders, UnknownRecord } from '.';
import { readDatasets } from './files';
import { talvaneRecordStreamParser } from './talvane';

const join = (parts: readonly Uint8Array[]): Uint8Array => Buffer.concat(parts);
const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');

const records = [
  buildText('ID,SN=5'),
  buildImu({ time: 1000 }),
  buildText('OK'),
  buildMagnetometer({ time: 2000 }),
  buildImu({ time: 3000, headerSize: 12 }),
  buildAhrs({ time: 4000 }),
  buildText('A'),
  buildImu({ time: 5000 }),
];
const recording = join(records);

/** The recording without some of its bytes, and the records that are still complete. */
function lose(start: number, count: number) {
  // A record survives if it ends at or before the gap, or begins at or after the gap's end. With
  // `start` 30 and `count` 20, it must end by byte 30 or begin at byte 50 or later.
  const isWhole = (_: Uint8Array, index: number) => {
    const recordStart = join(records.slice(0, index)).length;
    return recordStart + records[index].length <= start || recordStart >= start + count;
  };
  const bytes = join([recording.subarray(0, start), recording.subarray(start + count)]);
  return { bytes, whole: records.filter(isWhole).map(hex) };
}

function* piecesOf(bytes: Uint8Array, length: number): Generator<Uint8Array> {
  for (let start = 0; start < bytes.length; start += length) yield bytes.slice(start, start + length);
}

function readLive(bytes: Uint8Array, pieceLength: number): string[] {
  const stream = talvaneRecordStreamParser();
  const frames = [...piecesOf(bytes, pieceLength)].flatMap((piece) => stream.cut(piece));
  // `finish` gives the frames that were still waiting for input. Damaged frames can be among them
  // all, so only those with correct checksums are kept.
  return [...frames, ...stream.finish()]
    .filter(({ data }) => new UnknownRecord(data).checkSumOk)
    .map(({ data }) => hex(data));
}

async function readFile(bytes: Uint8Array, pieceLength: number): Promise<string[]> {
  const pieces = piecesOf(bytes, pieceLength);
  const stream = new ReadableStream<Uint8Array>({
    pull(controller) {
      const { done, value } = pieces.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
  });
  const found: string[] = [];
  for await (const { dataset } of readDatasets(stream, { invalidAction: 'skip' })) {
    found.push(hex(join([dataset.rawHeader, dataset.rawData])));
  }
  return found;
}

beforeEach(() => {});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('RecordCutter', () => {
  it.each([1, 150])('finds every complete record, wherever %i bytes are lost', async (count) => {
    for (let start = 0; start + count <= recording.length; start++) {
      // The pieces of 64 and 50 bytes divide the records at different points.
      const { bytes, whole } = lose(start, count);
      expect(readLive(bytes, 64), `live, lost at ${start}`).toEqual(whole);
      expect(await readFile(bytes, 50), `from a file, lost at ${start}`).toEqual(whole);
    }
  });

  it('no longer needs a chunk when it asks for the next one', () => {
    const { bytes } = lose(records[0].length + 30, 20);
    // All pieces pass through this one buffer, as with a caller that reuses its memory.
    const memory = new Uint8Array(40);
    const cutter = new RecordCutter(soundHeaders);
    const found: [position: number, isIntact: boolean, isWhole: boolean][] = [];
    const take = () => {
      while (cutter.next()) {
        found.push([cutter.position, cutter.isIntact, cutter.isWhole]);
        const { position, start, end } = cutter;
        // Compares with the input at `position`, which shows that the position in the stream stays
        // right when `bytes` is replaced.
        expect(hex(cutter.bytes.subarray(start, end))).toBe(
          hex(bytes.subarray(position, position + end - start)),
        );
      }
    };
    for (const piece of piecesOf(bytes, memory.length)) {
      memory.set(piece);
      cutter.add(memory.subarray(0, piece.length));
      take();
      // Overwrites the used chunk with sync bytes, so a cutter that still read from it would find
      // wrong data or false record starts.
      memory.fill(0xa5);
    }
    cutter.finish();
    take();
    // The damaged record at index 1 is still reported, and it hides none of the records after it.
    expect(found.map(([, isIntact]) => isIntact)).toEqual(records.map((_, index) => index !== 1));
  });

  it('counts shared bytes once, and returns a record that the end of the input truncates', () => {
    const imu = buildImu();
    // The first header promises a full record, but only 50 of its bytes are there, so the record
    // seems to reach into the second one, which begins at byte 50.
    const bytes = join([
      imu.subarray(0, 50),
      withWrongDataChecksum(imu),
      Uint8Array.of(1, 2),
      imu.subarray(0, 40),
    ]);
    const cutter = new RecordCutter(soundHeaders);
    cutter.add(bytes);
    cutter.finish();
    const found = [];
    // The last call, which returns false, is needed too: it passes over what follows the header of
    // the truncated record.
    while (cutter.next()) found.push([cutter.position, cutter.isWhole, cutter.bytesRead]);
    // The second record adds only the 50 bytes beyond the end of the first. The truncated third
    // adds none.
    expect(found).toEqual([
      [0, true, imu.length],
      [50, true, 50 + imu.length],
      [52 + imu.length, false, 50 + imu.length],
    ]);
    // The 2 stray bytes and the 40 of the truncated record. The records with wrong checksums are
    // complete, so their bytes count as read.
    expect(cutter.bytesPassedOver).toBe(42);
  });
});
