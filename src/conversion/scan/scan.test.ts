/*
 * Checks the scan from end to end on recordings built in memory, and the thinning of pressure
 * points on its own. The builders make single records, which the tests damage, cut or spread over
 * several blobs to imitate files. Expected counts therefore depend on the exact order and the
 * cutting points of the pieces. Times are offsets from one fixed start, so that results can be
 * compared as small numbers.
 */
import { describe, expect, it } from 'vitest';
import {
  buildCurrentProfile,
  buildFastPressure,
  buildImu,
  buildText,
  frameRecord,
  withWrongDataChecksum,
} from '../../../tests/instrument/records';
import type { FileMeta } from '../messages';
import { PressureSeries } from './pressure-series';
import { scan } from './scan';

const start = Date.UTC(2025, 0, 31, 12);
/**
 * Joins all records into one blob, so they count as a single file.
 */
const found = (records: Uint8Array[], ignoreDatasetIds?: number[]): Promise<FileMeta> =>
  scan({ files: [new Blob(records.map((record) => Uint8Array.from(record)))], ignoreDatasetIds });

describe('scan', () => {
  it('summarizes the contents of a recording', async () => {
    const configuration = 'ID,STR="Talvane",SN=7\r\nGETCLOCKSTR,TIME="now"';
    // Three rows of velocities make the second current profile differ in length from the first,
    // which has the builder's default data.
    const row = [0, 0, 0, 0, 0, 0];
    // The damaged text comes first to show that it does not supply the configuration. The damaged
    // pressure has a time far ahead, which would show up in the range if it were measured. The
    // last record is cut after 50 bytes.
    const meta = await found([
      withWrongDataChecksum(buildText('GETCLOCKSTR,TIME="damaged"')),
      buildText(`\u0001${configuration}`),
      buildText('a comment'),
      buildFastPressure({ time: start + 5, pressure: 2 }),
      withWrongDataChecksum(buildFastPressure({ time: start + 1e9, pressure: 99 })),
      buildFastPressure({ time: start, pressure: 4 }),
      buildCurrentProfile({ time: start + 9, pressure: 6 }),
      buildCurrentProfile({ time: start + 8, pressure: 6, velocityData: [row, row, row] }),
      buildImu().subarray(0, 50),
    ]);
    // Damaged and cut records are part of `count`. The cut record with id 130 is not in
    // `nInvalid`, because the recording ends inside it.
    expect(meta.content).toMatchObject([
      { value: 160, label: 'String Data', count: 3, nInvalid: 1, differsInLength: false },
      { value: 150, className: 'FastPressureData', count: 3, nInvalid: 1, units: { pressure: 'bar' } },
      { value: 192, count: 2, nInvalid: 0, differsInLength: true, supportCoordinateTransformation: false },
      { value: 130, count: 1, nInvalid: 0 },
    ]);
    expect(meta.stringData).toBe(configuration);
    expect(meta.sensorConfig).toMatchObject({ ID: { STR: 'Talvane', SN: 7 } });
    expect(meta.range).toEqual([new Date(start), new Date(start + 9)]);
    // Points stay in the order of the records, not of their times.
    expect(meta.pressureData.map(([time, pressure]) => [+time - start, pressure])).toEqual([
      [5, 2],
      [0, 4],
      [9, 6],
      [8, 6],
    ]);
  });

  it('counts a record that is too short for its type as damaged', async () => {
    // The first record holds a single byte of data, so its frame is complete but its values cannot
    // be read. It adds nothing to the range.
    const { content, range } = await found([frameRecord(130, Uint8Array.of(1)), buildImu({ time: start })]);
    expect(content).toMatchObject([{ value: 130, count: 2, nInvalid: 1 }]);
    expect(range).toEqual([new Date(start), new Date(start)]);
  });

  it('does not count a record as damaged if the end of its file cuts it off', async () => {
    const imu = buildImu();
    const damaged = withWrongDataChecksum(imu);
    // Five records begin here: a whole and a cut one in the first file, then a whole, a damaged
    // and a split one in the second. The split record continues in the third file after 30 bytes
    // and is intact, so only the one with the wrong checksum is invalid.
    const files = [[imu, imu.subarray(0, 60)], [imu, damaged, imu.subarray(0, 30)], [imu.subarray(30)]];
    const { content } = await scan({ files: files.map((records) => new Blob([Buffer.concat(records)])) });
    expect(content).toMatchObject([{ value: 130, count: 5, nInvalid: 1 }]);
  });

  it('lists the files in which no record begins', async () => {
    const [first, second] = [buildImu(), buildImu()].map((record) => Uint8Array.from(record));
    // Records begin only in the files 1 and 4. File 0 is empty, file 2 holds just the rest of a
    // record, and file 3 has no record at all.
    const contents = [[], [first, second.subarray(0, 9)], [second.subarray(9)], ['a letter'], [second]];
    const files = contents.map((parts) => new Blob(parts));
    expect(await scan({ files })).toMatchObject({
      content: [{ value: 130, count: 3, nInvalid: 0 }],
      filesWithoutRecords: [0, 2, 3],
    });
  });

  it('reads the files in the order in which they were recorded', async () => {
    // The same number serves as time and pressure, so the pressures show the order of reading.
    const recording = (seconds: number) =>
      buildFastPressure({ time: start + 1000 * seconds, pressure: seconds });
    const [first, second, third] = [1, 2, 3].map(recording);
    const rest = second.subarray(20); // an instrument can begin its next file in the middle of a record
    // The last file has no record start of its own and must follow the file whose record it
    // completes. Only then is the second pressure intact, which gives the order 1, 2, 0.
    const contents = [[third], [buildText('a comment'), first, second.subarray(0, 20)], [rest]];
    const { fileOrder, pressureData } = await scan({
      files: contents.map((parts) => new Blob([Buffer.concat(parts)])),
    });
    expect(fileOrder).toEqual([1, 2, 0]);
    expect(pressureData.map(([, pressure]) => pressure)).toEqual([1, 2, 3]);
  });

  it('returns empty metadata if all records are ignored', async () => {
    expect(await found([buildImu()], [130])).toEqual({
      content: [],
      fileOrder: [0],
      filesWithoutRecords: [],
      stringData: '',
      sensorConfig: { ID: { STR: 'Unknown Sensor', SN: 0 }, GETCLOCKSTR: { TIME: '' } },
      pressureData: [],
      range: [],
    });
  });
});

describe('PressureSeries', () => {
  // The counts cover one point, fewer points than are shown, more than are shown but within the
  // limit of 10,000, and more than the limit. With 123,457 points the series is halved four times
  // and ends up keeping one of 16.
  it.each([1, 999, 5000, 123_457])('keeps evenly spread points of %i', (count) => {
    const series = new PressureSeries(10_000);
    for (let index = 0; index < count; index++) series.add(index, -index);
    const times = series.points().map(([time]) => +time);
    expect(times).toHaveLength(Math.min(count, 1000));
    expect([times[0], times.at(-1)]).toEqual([0, count - 1]);
    // 1000 points have 999 gaps between them. For 5000 points the ideal gap is about 5, and each
    // time may be off by less than two gaps.
    const step = (count - 1) / 999;
    if (count > 1000)
      times.forEach((time, index) => expect(Math.abs(time - index * step)).toBeLessThan(2 * step));
  });
});
