/*
 * Builds debug recordings in memory, converts them and checks the output bytes, the counts and the
 * ending. A recording here is the plain configuration followed by packed records, each between its
 * length and its checksum; the output must hold the configuration and the records alone. The
 * checksums come from Node's `crc32`, so the converter's own calculation is compared with an
 * independent one.
 */
import { crc32 } from 'node:zlib';
import { expect, it } from 'vitest';
import { buildAhrs, buildText, withWrongDataChecksum } from '../../../tests/instrument/records';
import { memoryOutput } from '../../../tests/conversion/memory-output';
import { convertDebugRecording } from './convert-debug-recording';

const configuration = buildText('ID,STR="Talvane",SN=7\r\n');
const records = Array.from({ length: 25 }, (_, index) => buildAhrs({ time: index * 1000, heading: index }));

/**
 * In the byte order of the machine, which has to be little-endian, because the converter reads
 * lengths and checksums that way.
 */
const uint32 = (value: number) => Buffer.from(Uint32Array.of(value).buffer);
const pack = (record: Uint8Array) => [uint32(record.length), record, uint32(crc32(record))];

async function convert(...parts: Uint8Array[]) {
  const { output, written } = memoryOutput();
  const file = new Blob([Buffer.concat(parts)]);
  const messages: string[] = [];
  const onMessage = (message: string) => messages.push(message);
  const result = await convertDebugRecording({ file, output }, { onMessage });
  return { ...result, messages, written: written() };
}

it('extracts the records', async () => {
  const large = new Uint8Array(1_500_000); // more than one chunk
  const input = [configuration, ...pack(large), ...records.flatMap(pack)];
  const { written, ...result } = await convert(...input);
  expect(written!.equals(Buffer.concat([configuration, large, ...records]))).toBe(true);
  expect(result).toEqual({
    records: 26,
    bytesHandled: Buffer.concat(input).length,
    messages: [],
    ending: 'complete',
    isOutputEmpty: false,
  });
});

// Without a configuration, nothing is skipped and the first record starts at byte 0. The
// configuration doesn't count as a record, so both cases give 25.
it.each([
  ['missing', []],
  ['damaged', [withWrongDataChecksum(configuration)]],
])('continues if the configuration is %s', async (_what, start) => {
  const { written, ...result } = await convert(...start, ...records.flatMap(pack));
  expect(result).toMatchObject({ messages: ['configuration missing'], records: 25, ending: 'complete' });
  expect(written).toEqual(Buffer.concat(records));
});

const damaged = pack(records[2]);
damaged[2] = uint32(0);
const [intact] = records;

// The length 2 ** 31 is above the limit of 64 MiB, so the recording is damaged at once instead of
// waiting for more bytes. After a wrong checksum, the intact record behind it must not be
// extracted either. An empty file counts as cut.
it.each([
  ['inside the configuration', 'cut', 0, [configuration.subarray(0, 20)]],
  ['inside a length', 'cut', 1, [configuration, ...pack(intact), uint32(9).subarray(0, 2)]],
  ['inside a record', 'cut', 1, [configuration, ...pack(intact), ...pack(intact).slice(0, 2)]],
  ['at a wrong checksum', 'damaged', 1, [configuration, ...pack(intact), ...damaged, ...pack(intact)]],
  ['at an impossible length', 'damaged', 1, [configuration, ...pack(intact), uint32(2 ** 31)]],
  ['before it began', 'cut', 0, []],
])('keeps all earlier records if a recording ends %s', async (_where, ending, count, input) => {
  const { written, ...result } = await convert(...input);
  expect(result).toMatchObject({ ending, records: count, isOutputEmpty: count === 0 });
  expect(written).toEqual(Buffer.concat(count > 0 ? [configuration, intact] : []));
});

// The converter drops an error from closing the stream after a failed write, so the caller sees
// the write error.
it('closes the file after a failure, and reports the first error', async () => {
  const { output, written } = memoryOutput({ failAt: 'write' });
  const file = new Blob([Buffer.concat([configuration, ...pack(intact)])]);
  await expect(convertDebugRecording({ file, output })).rejects.toMatchObject({ name: 'QuotaExceededError' });
  expect(written()).toHaveLength(0);
});
