/*
 * Runs whole conversions in memory and checks the bytes that come out. Records are built byte by
 * byte and joined into a blob, and most tests then go through scan and convert as a caller would,
 * with the scan result fed into the request. The output is read back with independent CSV, ZIP and
 * MATLAB readers. The last group calls convert directly, to check progress reports, cancellation
 * and failures by the order in which the output stream is closed or aborted.
 */
import { parse } from 'csv-parse/sync';
import { unzipSync } from 'fflate';
import { read as readMat } from 'mat-for-js';
import { describe, expect, it } from 'vitest';
import {
  buildAdcp,
  buildAhrs,
  buildCurrentProfile,
  buildFastPressure,
  buildImu,
  buildAltimeter,
  buildSpectrum,
  buildText,
  frameRecord,
  withWrongDataChecksum,
  type Cells,
} from '../../tests/instrument/records';
import {
  convert,
  defaultConversionConfig,
  scan,
  type ConversionConfig,
  type ConversionOptions,
  type InputFile,
  type OutputFile,
  type OutputFormat,
  type OutputStream,
} from '.';

/**
 * Months count from zero, so this is 31 January, 12:00 UTC. Noon makes the day fraction in the
 * MATLAB test exactly 0.5.
 */
const start = Date.UTC(2025, 0, 31, 12);
const configuration =
  'ID,STR="Talvane",SN=300000\r\nGETCLOCKSTR,TIME="2025-01-31 12:00:00"\r\nSETX,A=0.5\r\nOK\r\n';

/**
 * The records follow each other without a gap, so the position in the argument list is the index
 * that the tests expect in the idx column.
 */
const fileOf = (...records: (Uint8Array | number[])[]): InputFile =>
  new Blob(records.map((record) => Uint8Array.from(record)));

/** Keeps the written data, like a file. */
function createOutput(fails: Partial<Record<'write' | 'close', string>> = {}) {
  // Shared by the stream and createWritable. The endings are never cleared, so they also show
  // attempts that were given up.
  const parts: Blob[] = [];
  const endings: string[] = [];
  const stream: OutputStream = {
    async write(data) {
      if (fails.write) throw new Error(fails.write);
      // The blob takes a copy of the bytes, so the converter can reuse its buffer after the write.
      parts.push(new Blob([data]));
    },
    async close() {
      // Noted before the possible failure, so a close that throws still counts as an attempt to
      // close.
      endings.push('closed');
      if (fails.close) throw new Error(fails.close);
    },
    async abort() {
      endings.push('aborted');
      // An aborted stream leaves nothing behind, which lets a test tell it from a closed one by
      // the bytes as well.
      parts.length = 0;
    },
  };
  const createWritable = async () => {
    // convert can open the output twice: after a TooManyFields error it starts again. The second
    // attempt must not append to the first.
    parts.length = 0;
    return stream;
  };
  return { createWritable, endings, bytes: () => new Blob(parts).arrayBuffer() };
}

async function converted(files: InputFile[], cfg: Partial<ConversionConfig>, options?: ConversionOptions) {
  const { content, sensorConfig } = await scan({ files });
  const output = createOutput();
  // Ids whose records the scan found to differ in length. convert gets them up front, so it
  // doesn't have to discover the difference while writing.
  const idsOfDifferentLength = content.filter((kind) => kind.differsInLength).map(({ value }) => value);
  const request = {
    files,
    cfg: { ...defaultConversionConfig, ...cfg },
    sensorConfig,
    output,
    idsOfDifferentLength,
  };
  await convert(request, options);
  // A repeated attempt would give 'aborted' and then 'closed', so this also proves that the first
  // attempt succeeded.
  expect(output.endings).toEqual(['closed']);
  return output.bytes();
}

const textOf = (bytes: ArrayBuffer | Uint8Array) => new TextDecoder().decode(bytes);

/** Returns the lines as objects with the column names as keys. */
function readCsv(text: string, delimiter = ';'): Record<string, string>[] {
  // A line with more or fewer fields than the header makes the parser throw, so each call also
  // checks the field count. The relaxed quotes accept a bare field such as a "word".
  return parse(text, { delimiter, columns: true, relax_quotes: true }) as Record<string, string>[];
}

async function csvOf(files: InputFile[], id: number, cfg: Partial<ConversionConfig> = {}) {
  return textOf(await converted(files, { validDatasetIds: [id], ...cfg }));
}

/**
 * Velocities in three rows, one for each axis, with a different value in each cell. For example,
 * profile(2) gives 0.1 and 0.101, then 0.2 and 0.201, then 0.3 and 0.301, so a swapped axis or
 * cell shows in the output.
 */
const profile = (cells: number, first = 0): Cells => {
  const row = (axis: number) =>
    Array.from({ length: cells }, (_, cell) => (first + axis * 100 + cell) / 1000);
  return [row(1), row(2), row(3)];
};

describe('CSV', () => {
  // The record with the wrong checksum has index 2. It gets no line but is still counted, so the
  // indices go from 1 to 3.
  it('has a line for each intact record of the id, with its index among all records', async () => {
    const file = fileOf(
      buildText(configuration),
      buildImu({ time: start, accelerometer: { x: 1, y: -0.25, z: -9.81 } }),
      withWrongDataChecksum(buildImu()),
      buildImu({ time: start + 10, accelerometer: { x: NaN, y: 0.00004, z: 1e10 } }),
    );
    const text = await csvOf([file], 130);
    // Whole numbers have no decimals, even 1e10, which is too large for the fast integer path. NaN
    // leaves its field empty, and 0.00004 rounds to 0.0000 because it isn't whole.
    expect(text).toBe(
      [
        'idx;dateTime;accelerometerX;accelerometerY;accelerometerZ;gyroX;gyroY;gyroZ',
        '1;2025-01-31T12:00:00.000Z;1;-0.2500;-9.8100;0.0100;-0.0200;0.0300',
        '3;2025-01-31T12:00:00.010Z;;0.0000;10000000000;0.0100;-0.0200;0.0300',
      ].join('\n'),
    );
  });

  it('orders velocities by cell, and flags by member', async () => {
    const [line] = readCsv(await csvOf([fileOf(buildCurrentProfile({ velocityData: profile(2) }))], 192));
    // The first three columns come before the velocities and are left out here.
    expect(Object.entries(line).slice(3)).toEqual([
      ['velVehicleX#1', '0.100'],
      ['velVehicleY#1', '0.200'],
      ['velVehicleZ#1', '0.300'],
      ['velVehicleX#2', '0.101'],
      ['velVehicleY#2', '0.201'],
      ['velVehicleZ#2', '0.301'],
    ]);
    // One row for each beam. The 1 in the second cell of beam 1 sets its low amplitude flag, and
    // the 2 in the first cell of beam 2 sets its low correlation flag.
    const adcp = buildAdcp({ velocityData: profile(2), qcData: [[0, 1], [2, 0], [0, 0]] }); // prettier-ignore
    const [flags] = readCsv(await csvOf([fileOf(adcp)], 193, { level: 0 }));
    const names = Object.keys(flags).filter((name) => name.startsWith('qcData'));
    expect(names.slice(0, 3)).toEqual([
      'qcDataLowAmplitudeBeam1#1',
      'qcDataLowAmplitudeBeam1#2',
      'qcDataLowAmplitudeBeam2#1',
    ]);
    expect(names.filter((name) => flags[name] === 'true')).toEqual([
      'qcDataLowAmplitudeBeam1#2',
      'qcDataLowCorrelationBeam2#1',
    ]);
  });

  it('keeps every value below its heading if records differ in length', async () => {
    // The short record comes first on purpose: the columns are laid out from the first record, so
    // the fields for cells 2 and 3 must be added for a later one.
    const files = [
      fileOf(buildCurrentProfile({ velocityData: profile(1), amplitudeData: [[10], [11], [12]] })),
      fileOf(buildCurrentProfile({ velocityData: profile(3), amplitudeData: [[1, 2, 3], [4, 5, 6], [7, 8, 9]] })), // prettier-ignore
    ];
    const lines = readCsv(await csvOf(files, 192, { level: 0 }));
    expect(lines.map((line) => [line['velVehicleX#3'], line['ampBeam1#1'], line['ampBeam3#3']])).toEqual([
      ['', '10', ''],
      ['0.102', '1', '9'],
    ]);
  });

  it('notices a difference in length that the request does not mention', async () => {
    const files = [1, 2].map((cells) => fileOf(buildCurrentProfile({ velocityData: profile(cells) })));
    const output = createOutput();
    const cfg = { ...defaultConversionConfig, validDatasetIds: [192] };
    // The empty list hides that the second file has more cells than the first, so convert has to
    // notice it while writing.
    await convert({ files, cfg, sensorConfig: {} as never, output, idsOfDifferentLength: [] });
    expect(readCsv(textOf(await output.bytes()))).toHaveLength(2);
  });

  it('quotes a text only if a reader would split it', async () => {
    // With a semicolon as the delimiter, the first, third and fourth text need quotes. The second
    // has its quotes inside, the last has only a comma, and the line break in the fifth becomes a
    // bar before the check.
    const texts = ['one;two', 'a "word"', '"first"', 'x\ry', 'line\r\nline', 'a,b'];
    const csv = await csvOf([fileOf(...texts.map((text) => buildText(text)))], 160);
    expect(readCsv(csv).map((line) => line.string)).toEqual([...texts.slice(0, 4), 'line|line', 'a,b']);
    expect(csv).toContain('\n1;a "word"\n');
  });

  it('writes all digits on request, and rotation matrices element by element', async () => {
    const [line] = readCsv(await csvOf([fileOf(buildAhrs())], 210, { level: 0, useAllDecimals: true }));
    expect(Object.keys(line).filter((name) => /Matrix/.test(name))).toHaveLength(9);
    expect(line.ahrsDataRotationMatrix11).toBeDefined();
    // The text must give back exactly a 32-bit float. Rounded digits would usually parse to a
    // number that Math.fround changes.
    expect(Number(line.ahrsDataRoll)).toBe(Math.fround(Number(line.ahrsDataRoll)));
  });

  it('contains only records within the selected time', async () => {
    // One millisecond outside and exactly on each end of the range: both ends are included. The
    // excluded first record still takes index 0.
    const times = [-1, 0, 500, 501].map((later) => start + later);
    const file = fileOf(...times.map((time) => buildImu({ time })));
    const lines = readCsv(await csvOf([file], 130, { dateRange: [new Date(start), new Date(start + 500)] }));
    expect(lines.map(({ idx }) => idx)).toEqual(['1', '2']);
  });

  // The header depends on the first record, so without one there is not even a header line.
  it('is empty without a record', async () => {
    expect(await csvOf([fileOf(buildImu())], 192)).toBe('');
    expect(await csvOf([fileOf()], 192)).toBe('');
  });
});

describe('zip', () => {
  it('contains a table for each record id, in the order of the ids, and the units', async () => {
    const file = fileOf(
      buildCurrentProfile({ time: start }),
      buildFastPressure({ time: start, pressure: 12.5 }),
      buildFastPressure({ time: start + 20, pressure: 13 }),
    );
    const files = unzipSync(new Uint8Array(await converted([file], { outputFormat: 'Zip' })));
    // The profile comes first in the file but second here, since the tables are sorted by id. The
    // units are added last.
    expect(Object.keys(files)).toEqual(['FastPressure.csv', 'Current Profile.csv', 'Units.csv']);
    expect(textOf(files['FastPressure.csv'])).toBe(
      'idx;dateTime;pressure\n1;2025-01-31T12:00:00.000Z;12.5000\n2;2025-01-31T12:00:00.020Z;13\n',
    );
    // The units table is separated by commas, whatever delimiter the configuration has.
    const units = readCsv(textOf(files['Units.csv']), ',');
    expect(units.find(({ Variable }) => Variable === 'vel')).toMatchObject({
      Unit: 'm/s',
      Description: expect.stringMatching(
        /^Array of int16_t. Three elements, X, Y, and Z, per cell.*NC = Number of cells.$/,
      ),
    });
    expect(textOf(files['Units.csv'])).not.toMatch(/\n$/);
  });

  it('lists the record types for which a column has a different unit', async () => {
    const file = fileOf(buildSpectrum(), buildFastPressure(), buildAltimeter(), buildImu());
    const files = unzipSync(new Uint8Array(await converted([file], { outputFormat: 'Zip' })));
    const units = readCsv(textOf(files['Units.csv']), ',');
    // Arrays must match in length too, so there are exactly two rows for pressure. Only the second
    // unit names its record types.
    expect(units.filter(({ Variable }) => Variable === 'pressure')).toMatchObject([
      { Unit: 'dBar', Description: expect.not.stringContaining('In ') },
      { Unit: 'bar', Description: expect.stringMatching(/^In FastPressure, Altimeter: /) },
    ]);
  });

  // The units file is switched on by default, but it is left out while no table has added a
  // column.
  it('is an empty archive without a record', async () => {
    expect(unzipSync(new Uint8Array(await converted([fileOf()], { outputFormat: 'Zip' })))).toEqual({});
  });
});

/**
 * closeTo can't match NaN, so NaN stays as it is and only the other values get a tolerance.
 */
const roughly = (values: readonly number[]) =>
  values.map((value) => (Number.isNaN(value) ? NaN : expect.closeTo(value, 6)));

describe('MATLAB', () => {
  it('has its series in the order of the CSV columns', async () => {
    const files = [fileOf(buildAhrs())];
    const [line] = readCsv(await csvOf(files, 210, { level: 0 }));
    const { data } = readMat(await converted(files, { outputFormat: 'Matlab', level: 0 }));
    // The text column has no series in the MATLAB file, so it is taken out before the names are
    // compared.
    const { operationModeString: _text, ...numbers } = line;
    expect(Object.keys(data.dataAHRS)).toEqual(Object.keys(numbers));
  });

  it('has a series for each column, the units and the configuration', async () => {
    const file = fileOf(
      buildText(configuration),
      buildImu({ time: start, accelerometer: { x: 0.5, y: 3, z: -9.81 } }),
      buildImu({ time: start + 6 * 3_600_000, accelerometer: { x: 0.25, y: NaN, z: 1 } }),
      buildCurrentProfile({ velocityData: profile(3) }),
      buildCurrentProfile({ velocityData: profile(2, 50), coordinateSystem: 'Beam' }),
      buildCurrentProfile({ velocityData: profile(3, 7) }),
    );
    const { header, data } = readMat(await converted([file], { outputFormat: 'Matlab' }));
    expect(header).toMatch(/^MATLAB 5.0 MAT-file, written by /);
    // The groups follow the first appearance in the file, not the id: the text has id 160 and
    // comes before the IMU with 130.
    expect(Object.keys(data)).toEqual([
      'dataStringData',
      'dataIMU',
      'dataCurrentProfile',
      'unitsStringData',
      'unitsIMU',
      'unitsCurrentProfile',
      'config',
    ]);
    // Dates are in days, so six hours add 0.25. The values are stored as 32-bit floats, hence the
    // fround for -9.81.
    expect(data.dataIMU).toMatchObject({
      idx: [1, 2],
      dateTime: [739648.5, 739648.75],
      accelerometerX: [0.5, 0.25],
      accelerometerY: [3, NaN],
      accelerometerZ: [Math.fround(-9.81), 1],
    });
    expect(data.unitsIMU.accelerometerX).toBe('m/s^2');
    const { velVehicleX, velBeam1 } = data.dataCurrentProfile;
    // One row for each cell and one column for each record. The second record is in beam
    // coordinates, so it leaves NaN here and fills velBeam1 instead, where its missing third cell
    // is NaN too.
    expect(velVehicleX).toEqual([[0.1, NaN, 0.107], [0.101, NaN, 0.108], [0.102, NaN, 0.109]].map(roughly)); // prettier-ignore
    expect(velBeam1).toEqual([[NaN, 0.15, NaN], [NaN, 0.151, NaN]].map(roughly)); // prettier-ignore
    expect(data.config).toMatchObject({ idStr: 'Talvane', idSn: [300000], setxA: [0.5] });
  });
});

describe('convert', () => {
  it.each(['CSV', 'Zip', 'Matlab'] as const)(
    'to %s skips records that cannot be read despite correct checksums',
    async (outputFormat) => {
      const profiles = [1, 2].map((first) => buildCurrentProfile({ velocityData: profile(3, first) }));
      // The ten header bytes are cut off and the changed data is framed anew, so the checksums fit
      // the change and only reading the record fails.
      const tooManyCells = profiles[0].slice(10);
      tooManyCells[44] = 200;
      const unreadable = [frameRecord(192, Uint8Array.of(1)), frameRecord(192, tooManyCells)];
      const convertedWith = async (skipped: readonly Uint8Array[]) => {
        // An unreadable record comes first, so the columns must come from a later one. The two
        // profiles have the indices 1 and 3.
        const files = [fileOf(unreadable[0], profiles[0], ...skipped, profiles[1])];
        const bytes = await converted(files, { outputFormat, validDatasetIds: [192], level: 0 });
        if (outputFormat === 'Matlab') return readMat(bytes).data.dataCurrentProfile;
        if (outputFormat === 'CSV') return textOf(bytes);
        return textOf(unzipSync(new Uint8Array(bytes))['Current Profile.csv']);
      };
      // A record with a wrong checksum is known to be skipped.
      const expected = await convertedWith([withWrongDataChecksum(profiles[0])]);
      expect(await convertedWith([unreadable[1]])).toEqual(expected);
      // JSON writes a line feed as a backslash and an n, which is why the pattern for the text
      // formats escapes it.
      expect(JSON.stringify(expected)).toMatch(outputFormat === 'Matlab' ? /"idx":\[1,3\]/ : /\\n1;.*\\n3;/);
    },
  );

  // Skips the scan and selects all ids, since the default list of ids is empty.
  const request = (output: OutputFile, files: InputFile[], outputFormat: OutputFormat = 'CSV') => ({
    files,
    cfg: { ...defaultConversionConfig, outputFormat },
    sensorConfig: { ID: { SN: 0 }, GETCLOCKSTR: {} },
    output,
    idsOfDifferentLength: [],
  });
  const imus = fileOf(...Array.from({ length: 30_000 }, () => buildImu()));

  it.each(['CSV', 'Zip', 'Matlab'] as const)(
    'to %s reports its progress, and when it starts saving',
    async (format) => {
      const output = createOutput();
      const told: unknown[] = [];
      await convert(request(output, [imus], format), {
        onProgress: (fraction) => told.push(fraction),
        // Also notes how many endings there are at that moment. It must be 0: a 1 would be counted
        // below as a second report of the full fraction.
        onMessage: ({ data }) => told.push(data, output.endings.length),
      });
      expect(told.filter((one) => one === 1)).toHaveLength(1);
      expect(told.includes('saving')).toBe(format !== 'CSV');
      expect(output.endings).toEqual(['closed']);
    },
  );

  it.each(['CSV', 'Zip', 'Matlab'] as const)('to %s writes nothing if it is canceled', async (format) => {
    const output = createOutput();
    const canceller = new AbortController();
    const conversion = convert(request(output, [imus, imus], format), {
      signal: canceller.signal,
      // Cancels from inside the conversion, at the first report, when the output is already open.
      onProgress: () => canceller.abort(),
    });
    await expect(conversion).rejects.toMatchObject({ name: 'AbortError' });
    expect(output.endings).toEqual(['aborted']);
    expect(await output.bytes()).toHaveProperty('byteLength', 0);
  });

  it('reports the first failure, even if it happens when the file is closed', async () => {
    const full = createOutput({ write: 'The disk is full', close: 'Cannot close' });
    await expect(convert(request(full, [imus]))).rejects.toThrow('The disk is full');
    // Closed and not aborted: after a failure other than a cancellation, the file keeps what was
    // written. The error of the close itself is dropped in favor of the first one.
    expect(full.endings).toEqual(['closed']);
    await expect(convert(request(createOutput({ close: 'Cannot close' }), [imus]))).rejects.toThrow(
      'Cannot close',
    );
  });
});
