/*
 * Declares small record classes from tables of rows, feeds them bytes that are set by hand, and
 * compares what the members, `toObject`, the columns, the export configuration and the storage
 * schema make of them. Within a `describe`, a class and one byte array are shared: `bytesOf`
 * builds the array, `frameRecord` turns it into a record with an id, and the class decodes that
 * record. Tests that need other bytes change a copy, so their order doesn't matter. `wrongColumns`
 * gets the class, the id and the bytes without a frame, and an empty list means that the columns
 * agree with the members.
 */
import { describe, expect, it } from 'vitest';
import { frameRecord } from '../../../tests/instrument/records';
import { wrongColumns } from '../../../tests/records/column-check';
import { defineRecord, withFields } from '../define-record';
import { HeaderedRecord } from '../headered-record';
import {
  omitFromObject,
  bit,
  bits,
  blocks,
  cached,
  columnOnly,
  f32,
  flags,
  fromOffsetOfData,
  group,
  i16,
  i32,
  i8,
  list,
  looseGroup,
  matrix,
  optional,
  powerOfTen,
  rawBytes,
  startingAt,
  u16,
  u32,
  u8,
  type Members,
} from '.';

/** Little-endian bytes at given offsets. */
function bytesOf(length: number, write: (data: DataView) => void): Uint8Array {
  // A new buffer is filled with zeros, so bytes that `write` leaves alone read as 0 or as a
  // cleared flag. Writing past `length` throws a RangeError.
  const data = new DataView(new ArrayBuffer(length));
  write(data);
  return new Uint8Array(data.buffer);
}

describe('blocks that depend on the record', () => {
  // A fixed part with flags for the blocks that follow. Two of the blocks contain their own length.
  const fixedPart = {
    offsetOfData: u16(2, { level: 'hide', unit: 'bytes', description: 'Where the blocks begin' }),
    includedData: cached(
      flags(
        4,
        {
          velocityIncluded: bit(0, 'Velocity data is included'),
          directionCosineMatrixIncluded: bit(3, 'Direction cosine matrix is included'),
          probeCheckIncluded: bit(8, 'Probe check data is included'),
          rinkoEcIncluded: bit(10, 'RINKO-EC data is included'),
        },
        { level: 'hide' },
      ),
    ),
    Current: f32(8, { name: 'current', unit: 'A', description: '' }),
    status: cached(
      group(12, {
        coordinateSystem: bits(8, 2, {
          texts: ['ENU', 'XYZ', 'BEAM', 'na'],
          name: 'coordinateSystem',
          description: 'Coordinate system',
        }),
        numberOfBeams: bits(10, 3, 'Number of beams'),
      }),
    ),
  };
  type FixedPart = Members<typeof fixedPart>;
  // `keyof` limits the flag to names in the table, so a misspelled one doesn't compile. The result
  // is a condition for `optional`, which reads the flag from the record it is given.
  const has = (flag: keyof FixedPart['includedData']) => (record: FixedPart) => record.includedData[flag];
  const beams = (record: FixedPart) => record.status.numberOfBeams;
  // Used twice: as a member of the probe check and as the column count of its matrix. In both
  // places offset 8 counts from the start of that group, not of the record.
  const samplesPerBeam = u16(8, 'Number of samples per beam.');

  // The order of the rows in `blocks` is the order of the blocks in the data, and an absent block
  // moves the later ones forward. With two beams the rows of the first block end at byte 20 of the
  // group, so `bytes: 28` is what puts the next block at 20 + 28 = 48.
  class Velocimeter extends defineRecord(
    HeaderedRecord,
    { className: 'Velocimeter', validIds: [200], idLabels: { 200: 'Velocimeter' } },
    {
      ...fixedPart,
      ...blocks((record: FixedPart) => record.offsetOfData, {
        velocityData: optional(
          has('velocityIncluded'),
          group(
            0,
            {
              velocity: matrix(4, [beams, 1], f32(0), {
                name: 'vel',
                unit: 'm/s',
                precision: 3,
                description: 'Velocity data',
                // A function, because the labels depend on the record: with two beams, `slice(0,
                // 2)` leaves X and Y.
                storage: (record: FixedPart) => ({
                  beamLabels: ['X', 'Y', 'Z'].slice(0, beams(record)),
                  lastDimStartStepCount: [0, 0, 1],
                }),
              }),
              amplitude: matrix(16, [beams, 1], u16(0, { times: 0.01 }), { description: 'Amplitude' }),
            },
            { level: 'basic', bytes: 28 },
          ),
        ),
        dcmData: optional(
          has('directionCosineMatrixIncluded'),
          matrix(0, [3, 3], f32(0), {
            description: 'Direction cosine matrix',
            storage: { dimensions: ['time', 'output', 'input'] },
          }),
        ),
        probeCheckData: optional(
          has('probeCheckIncluded'),
          group(0, {
            blanking: f32(0, { unit: 'm', description: 'Blanking length' }),
            nSamplesPerBeam: samplesPerBeam,
            probeAmplitude: matrix(10, [3, samplesPerBeam], i16(0, { times: 0.01, missing: -32768 }), {
              unit: 'dB',
              description: 'Probe-check amplitude',
            }),
          }),
        ),
        rinkoEcData: optional(
          has('rinkoEcIncluded'),
          group(0, {
            validity: flags(2, { sampleTemperatureValid: bit(2, 'True if it is valid') }),
            sampleTemperature: f32(8, { unit: '°C', description: 'Sample temperature' }),
          }),
        ),
      }).fields,
    },
  ) {}

  // With all four blocks present, the places are 20, 20 + 28 = 48, 48 + 9 * 4 = 84, and 84 + 10 +
  // 3 * 2 * 2 = 106. Changing a block's length or the number of samples moves all blocks after it.
  const everyBlock = bytesOf(146, (data) => {
    data.setUint16(2, 20, true);
    // Sets bits 0, 3, 8 and 10, one for each block. The first two are in byte 4 and the others in
    // byte 5, so a test can replace byte 4 without touching the last two blocks.
    data.setUint16(4, 0b101_0000_1001, true);
    data.setUint8(13, 0b1010); // XYZ, two beams
    // The matrix begins 4 bytes into the block, with one cell per beam, so the beams are at 24 and
    // 28. Both values have an exact 32-bit form and can be compared without a tolerance.
    data.setFloat32(24, 0.5, true); // velocity: 20 to 47
    data.setFloat32(28, -0.25, true);
    // The second beam's amplitude: 20 + 16 + 2 = 38, and 6500 * 0.01 = 65.
    data.setUint16(38, 6500, true);
    data.setFloat32(48 + 4, 1, true); // matrix: 48 to 83
    data.setUint16(84 + 8, 2, true); // probe check: 84 to 105
    // First beam, second sample. It holds the number declared as `missing`, so the result is
    // -Infinity instead of -327.68.
    data.setInt16(84 + 10 + 2, -32768, true);
    // Ten bytes are five 16-bit elements. In rows of two, element 5 is the third beam's second
    // sample, 1234 * 0.01 = 12.34.
    data.setInt16(84 + 10 + 10, 1234, true);
    data.setUint8(106 + 2, 0b100); // sensor: 106 to 117
    data.setFloat32(106 + 8, 7.5, true);
  });

  it('finds each block after the ones that are present', () => {
    const record = new Velocimeter(frameRecord(200, everyBlock));
    expect(record.velocityData).toMatchObject({ velocity: [[0.5], [-0.25]], amplitude: [[0], [65]] });
    expect(record.dcmData[0]).toEqual([0, 1, 0]);
    expect(record.probeCheckData.probeAmplitude).toEqual([
      [0, -Infinity],
      [0, 0],
      [0, 12.34],
    ]);
    expect(record.rinkoEcData.validity?.sampleTemperatureValid).toBe(true);
    expect(record.rinkoEcData.sampleTemperature).toBe(7.5);

    const withoutFirst = everyBlock.slice();
    // Clears bit 0 and keeps bit 3. The matrix now begins at 20 instead of 48, and its second
    // element, at byte 24, is the 0.5 that was written as a velocity.
    withoutFirst[4] = 0b1000;
    expect(new Velocimeter(frameRecord(200, withoutFirst)).dcmData[0][1]).toBe(0.5);
  });

  it('reads missing blocks as empty, and fails for a truncated block', () => {
    // Sixteen zero bytes cover the fixed part and clear all flags. The blocks then need no bytes,
    // although the data ends before any could begin.
    const bare = new Velocimeter(frameRecord(200, new Uint8Array(16)));
    expect(bare.toObject()).toMatchObject({
      velocityData: {},
      dcmData: [],
      probeCheckData: {},
      rinkoEcData: {},
    });

    // One byte less than the probe check needs, as it ends with byte 105. The matrix before it
    // ends with byte 83 and stays readable.
    const cut = new Velocimeter(frameRecord(200, everyBlock.subarray(0, 105)));
    expect(cut.dcmData).toHaveLength(3);
    // Reading the group itself throws, before one of its members is chosen.
    expect(() => cut.probeCheckData).toThrow(RangeError);
  });

  it('reads the same values from the columns of a truncated record', () => {
    expect(wrongColumns(Velocimeter, 200, everyBlock)).toEqual([]);
    const withoutSome = everyBlock.slice();
    // Without the first block, the columns must also find the later blocks at their new places.
    withoutSome[4] = 0b1000;
    expect(wrongColumns(Velocimeter, 200, withoutSome)).toEqual([]);
  });

  it('derives columns and storage from the same table', () => {
    const { exportConfig } = Velocimeter;
    // The key joins the names on the path with underscores, here through a group inside a group.
    expect(Object.keys(exportConfig)).toContain('rinkoEcData_validity_sampleTemperatureValid');
    // `toEqual` also pins what the row doesn't state itself: `complex`, `order`, `level` and the
    // type, which comes from `matrix`. The description becomes a list of one text.
    expect(exportConfig.velocityData_velocity).toEqual({
      complex: false,
      level: 1,
      order: 9999,
      name: 'vel',
      path: 'velocityData.velocity',
      type: 'Matrix',
      description: ['Velocity data'],
      unit: 'm/s',
      precision: 3,
    });
    // The key is the member's name, whereas `name` is the one given in the row. An empty
    // description is still a description, so the row has a column.
    expect(exportConfig.Current.name).toBe('current');
    // The flag has no level of its own. It takes `hide`, exported as -1, from its group.
    expect(exportConfig.includedData_velocityIncluded.level).toBe(-1);

    // The arguments are the length of the time dimension and of its chunks. The position of `time`
    // in `dimensions` decides where they go: second for the velocity, [2, 500, 1], but first for
    // the matrix that names its own dimensions, [500, 3, 3].
    const schema = new Velocimeter(frameRecord(200, everyBlock)).toStorageSchema(500, 100);
    expect(schema).toMatchObject({
      headerSize: { data_type: 'uint8', shape: [500], chunk_shape: [100] },
      status: {
        coordinateSystem: {
          data_type: 'uint8',
          attributes: { enum: ['ENU', 'XYZ', 'BEAM', 'na', 'Unknown'] },
        },
      },
      velocityData: {
        velocity: {
          data_type: 'float32',
          shape: [2, 500, 1],
          chunk_shape: [2, 100, 1],
          attributes: {
            dimensions: ['beam', 'time', 'cell'],
            beamLabels: ['X', 'Y'],
            exportName: 'vel',
            level: 1,
          },
        },
      },
      dcmData: { shape: [500, 3, 3], attributes: { dimensions: ['time', 'output', 'input'] } },
    });
    // The schema is that of the given record, so a block that this record lacks has no entry.
    expect(new Velocimeter(frameRecord(200, new Uint8Array(16))).toStorageSchema()).not.toHaveProperty(
      'dcmData',
    );
  });
});

describe('record classes that extend others', () => {
  // Kept apart from the class because a subclass that extends the group has to repeat these rows.
  const configuration = { hasVelocityData: bit(5, 'Velocity'), hasDistanceData: bit(8, 'Distance') };
  // Kept in a constant because two classes need it: the base spreads `fields`, and the subclass
  // continues at `end`. The functions name only the members they read, so any class that has those
  // can use the blocks.
  const velocityBlocks = blocks((record: { readonly offsetOfData: number }) => record.offsetOfData, {
    velocityData: optional(
      (record: { readonly configuration: { readonly hasVelocityData: boolean } }) =>
        record.configuration.hasVelocityData,
      list(
        0,
        2,
        i32(0, {
          // The factor is read through the record's member, so it comes from the place that is
          // right for the record's layout.
          times: (record: { readonly velocityScaling: number }) => powerOfTen(record.velocityScaling),
        }),
        { name: 'vel', unit: 'm/s', description: 'Velocity of each beam' },
      ),
    ),
  });

  /** Selects one of two layouts: with the wide field, all fields after byte 54 are stored two bytes later. */
  abstract class ProfilerBytes extends HeaderedRecord {
    /**
     * Declared below the table, in the class that `withFields` extends, so that the rows' start
     * function can read it from the record.
     */
    get _hasWideField(): boolean {
      return false;
    }
  }
  // Rows outside `startingAt` have the same place in both layouts. Those inside move from 58 and
  // 72 to 60 and 74. The blocks follow `offsetOfData` and need no shift.
  abstract class ProfilerHeader extends withFields(ProfilerBytes, {
    offsetOfData: u8(1),
    configuration: cached(flags(2, configuration)),
    ...startingAt((record: ProfilerBytes) => (record._hasWideField ? 2 : 0), {
      velocityScaling: i8(58, 'Velocity scaling'),
      ensembleCounter: u32(72, 'Ensembles'),
    }),
    ...velocityBlocks.fields,
  }) {}

  class Narrow extends defineRecord(
    ProfilerHeader,
    { className: 'Narrow', validIds: [1], idLabels: {} },
    {},
  ) {}
  // The second block begins where the first ends: at 80 + 2 * 4 = 88 if the velocity is present,
  // and at 80 if it isn't.
  class Wide extends defineRecord(
    ProfilerHeader,
    { className: 'Wide', validIds: [2], idLabels: {} },
    {
      configuration: cached(flags(2, { ...configuration, hasFigureOfMeritData: bit(9, 'Figure of merit') })),
      ...startingAt(velocityBlocks.end, {
        figureOfMeritData: list(0, 2, u16(0), { description: 'Figure of merit of each beam' }),
      }),
    },
  ) {
    override get _hasWideField(): boolean {
      return true;
    }
  }

  const data = bytesOf(96, (view) => {
    view.setUint8(1, 80);
    // Bits 5 and 9: velocity and figure of merit are present, distance is not.
    view.setUint16(2, 0b10_0010_0000, true);
    // Both possible places of the scaling are filled, with different numbers, so reading the wrong
    // one gives a wrong result and not just 0.
    view.setInt8(58, -3);
    view.setInt8(60, -5);
    view.setUint32(74, 77, true);
    view.setInt32(80, -9, true);
    view.setUint16(88, 12, true);
  });

  it('shifts the fields of one layout', () => {
    const wide = new Wide(frameRecord(2, data));
    expect([wide.velocityScaling, wide.ensembleCounter]).toEqual([-5, 77]);
    expect(new Narrow(frameRecord(1, data)).velocityScaling).toBe(-3);
  });

  it(`scales by the record's power of ten, exactly rounded`, () => {
    expect(new Narrow(frameRecord(1, data)).velocityData).toEqual([-9 * 0.001, 0]);
    // Compared without a tolerance: a power of ten made by repeated multiplication can differ from
    // the literal 1e-5 in its last digit.
    expect(new Wide(frameRecord(2, data)).velocityData).toEqual([-9 * 1e-5, 0]);
  });

  it('reads the same values from the columns of both, even if they are truncated', () => {
    expect([...wrongColumns(Narrow, 1, data), ...wrongColumns(Wide, 2, data)]).toEqual([]);
  });

  it('extends a group of the base class, whose columns keep their positions', () => {
    const wide = new Wide(frameRecord(2, data));
    expect(wide.figureOfMeritData).toEqual([12, 0]);
    expect(wide.toObject()).toMatchObject({
      configuration: { hasVelocityData: true, hasDistanceData: false, hasFigureOfMeritData: true },
    });
    // The comparison includes the order. The repeated flags stay where the base class has them,
    // and the added flag comes after all columns of the base. `offsetOfData` has no description
    // and therefore no column.
    expect(Object.keys(Wide.exportConfig)).toEqual([
      'configuration_hasVelocityData',
      'configuration_hasDistanceData',
      'velocityScaling',
      'ensembleCounter',
      'velocityData',
      'configuration_hasFigureOfMeritData',
      'figureOfMeritData',
    ]);
  });
});

describe('lists of other elements than numbers', () => {
  const count = (record: { readonly count: number }) => record.count;

  // With offsets from byte 3 and a count of 2, the lists adjoin exactly: samples from 3 to 18,
  // windows from 19 to 34, flags from 35 to 38. A larger count would make them overlap.
  class Samples extends defineRecord(
    HeaderedRecord,
    { className: 'Samples', validIds: [35], idLabels: {} },
    {
      offsetOfData: u8(0),
      count: u8(1, 'Number of each'),
      ...fromOffsetOfData({
        complexSamples: list(0, count, list(0, 2, i32(0, { times: 2 ** -31 })), {
          type: 'Matrix',
          complex: true,
          description: 'Real and imaginary parts',
          // The member is a list of samples with two parts each, but storage puts the component
          // first. `lengths` gives the sizes of the dimensions other than time, in that order.
          storage: ({ count: samples }: { readonly count: number }) => ({
            dimensions: ['component', 'time', 'sample'],
            lengths: [2, samples],
            complex: true,
          }),
        }),
        windows: list(
          16,
          count,
          group(0, { start: u16(0), TxPulseLength: u16(6, { divide: 100 }) }),
          'Windows',
        ),
        quality: list(32, count, flags(0, { fish: bit(1), tilt: bit(9) }), {
          description: 'Quality of each cell',
          storage: false,
        }),
      }),
    },
  ) {}

  const data = bytesOf(39, (view) => {
    view.setUint8(0, 3);
    view.setUint8(1, 2);
    // The factor 2 ** -31 maps the 32-bit range to -1 up to just below 1: -(2 ** 31) becomes -1,
    // and 2 ** 30 becomes 0.5.
    view.setInt32(3, -(2 ** 31), true);
    view.setInt32(7, 2 ** 30, true);
    // A window takes 6 + 2 = 8 bytes, so the second begins at 3 + 16 + 8 = 27.
    view.setUint16(3 + 16 + 8, 5, true);
    view.setUint16(3 + 16 + 8 + 6, 150, true);
    // The high byte of the second element. Its bit 1 is bit 9 of the two-byte word, so this sets
    // `tilt` and not `fish`.
    view.setUint8(3 + 32 + 3, 0b10);
  });

  it('reads complex samples, records and flags as plain values', () => {
    expect(new Samples(frameRecord(35, data)).toObject()).toMatchObject({
      complexSamples: [
        [-1, 0.5],
        [0, 0],
      ],
      windows: [
        { start: 0, TxPulseLength: 0 },
        { start: 5, TxPulseLength: 1.5 },
      ],
      quality: [
        { fish: false, tilt: false },
        { fish: false, tilt: true },
      ],
    });
  });

  it('reads the same values from the columns of a truncated record', () => {
    expect(wrongColumns(Samples, 35, data)).toEqual([]);
  });

  it('describes them', () => {
    const { exportConfig } = Samples;
    expect(exportConfig.complexSamples).toMatchObject({ type: 'Matrix', complex: true });
    // `list` chooses this type because its element has members. The samples replace the default
    // with a type of their own.
    expect(exportConfig.windows.type).toBe('ObjectArray');

    const schema = new Samples(frameRecord(35, data)).toStorageSchema(10, 5);
    expect(schema.complexSamples).toMatchObject({ shape: [2, 10, 2], attributes: { complex: true } });
    expect(schema.windows).toMatchObject({ attributes: { _objectArrayKeys: ['start', 'TxPulseLength'] } });
    // `storage: false` removes the member from the schema only; `toObject` still returns it.
    expect(schema).not.toHaveProperty('quality');
  });
});

describe('special members and columns', () => {
  // Several rows read the same bytes in different ways: `method` and `fix` share byte 0, and `raw`
  // is the start of `word`. The length of `samples` comes from its own count, before halving: 2 +
  // 4 = 6 bytes, from 6 to 11.
  class Odd extends defineRecord(
    HeaderedRecord,
    { className: 'Odd', validIds: [9], idLabels: {} },
    {
      method: u8(0, { texts: ['PUV', 'SUV'], refusal: 'Unrecognized method.', description: 'Method' }),
      word: group(1, {
        version: bits(6, 3, 'Across two bytes'),
        wide: bits(9, 31, 'Across four'),
      }),
      fix: u8(0, { texts: ['None'], otherText: (code) => `Unknown (${code})`, description: 'Fix' }),
      raw: omitFromObject(rawBytes(1, 2, 'The word as it is stored')),
      nowhere: columnOnly('A column without a member'),
      samples: group(
        6,
        {
          // If the count is large, the samples take only half of the bytes.
          count: u16(0, { convert: (stored) => (stored > 2 ? stored >> 1 : stored), description: 'Count' }),
          values: list(
            2,
            u16(0, { convert: (stored) => (stored > 2 ? stored >> 1 : stored) }),
            u8(0),
            'Values',
          ),
        },
        { bytes: u16(0, { convert: (stored) => 2 + stored }) },
      ),
      ...startingAt(12, {
        extra: looseGroup(0, { first: f32(0, 'First'), second: list(4, 2, u16(0), 'Second') }),
      }),
    },
  ) {}

  const data = bytesOf(20, (view) => {
    view.setUint8(0, 1);
    // Little-endian, so bytes 1 to 4 are c0, fd, ff, ff. Together with the ff at byte 5, bits 6 to
    // 39 are set except bit 9: `version` is 7, and `wide`, which begins at the cleared bit, is
    // 0x7fff_fffe.
    view.setUint32(1, 0xffff_fdc0, true);
    view.setUint8(5, 0xff);
    // Above 2, so it is halved: two values are read, from bytes 8 and 9, and bytes 10 and 11
    // belong to the group without being shown.
    view.setUint16(6, 4, true);
    view.setUint32(8, 0x04030201, true);
    view.setFloat32(12, 1.5, true);
    view.setUint16(16, 7, true);
  });

  it('reads them', () => {
    const odd = new Odd(frameRecord(9, data));
    expect(odd.toObject()).toMatchObject({
      method: 'SUV',
      fix: 'Unknown (1)',
      word: { version: 7, wide: 0x7fff_fffe },
      samples: { count: 2, values: [1, 2] },
      extra: { first: 1.5, second: [7, 0] },
    });
    expect(wrongColumns(Odd, 9, data)).toEqual([]);
  });

  it('has members that only columns show, and columns without a member', () => {
    const odd = new Odd(frameRecord(9, data));
    expect(Object.keys(Odd.exportConfig)).toEqual(expect.arrayContaining(['raw', 'nowhere']));
    expect([...odd.raw]).toEqual([0xc0, 0xfd]);
    expect(odd.toObject()).not.toHaveProperty('raw');
    expect(odd).not.toHaveProperty('nowhere');
  });

  it('describes the known texts for storage', () => {
    // The lists must match in full. A row with `refusal` or `otherText` gets no extra `Unknown`
    // entry, unlike the coordinate system of the first class.
    expect(new Odd(frameRecord(9, data)).toStorageSchema()).toMatchObject({
      method: { attributes: { enum: ['PUV', 'SUV'] } },
      fix: { attributes: { enum: ['None'] } },
    });
  });

  it('throws for an unknown code, and leaves its column empty', () => {
    const unknown = Uint8Array.from(data);
    // Neither row has a text for 9, but only `method` has a refusal.
    unknown[0] = 9;
    expect(() => new Odd(frameRecord(9, unknown)).method).toThrow('Unrecognized method.');
    expect(wrongColumns(Odd, 9, unknown)).toEqual([]);
  });

  it('reads the members of a loose group that the data still contains', () => {
    // The list needs bytes 16 to 19, and the last is cut off. The whole list is then undefined,
    // not shortened, while the number before it is still read.
    const cut = new Odd(frameRecord(9, data.subarray(0, 19)));
    expect([cut.extra.first, cut.extra.second]).toEqual([1.5, undefined]);
  });
});

it('allocates no memory for elements that the record cannot contain', () => {
  class Counted extends defineRecord(
    HeaderedRecord,
    { className: 'Counted', validIds: [9], idLabels: {} },
    {
      pairs: list(4, u32(0), list(0, 2, i32(0)), 'Pairs'),
      clear: list(4, u32(0), flags(0, { bad: bit(0) }), 'Flags, which may be missing'),
    },
  ) {}
  // The count is 2 ** 32 - 1. At 8 bytes per pair, the list would end at 4 + 4294967295 * 8 =
  // 34359738364. This is compared with the data's length before an array is made.
  const record = new Counted(frameRecord(9, new Uint8Array(12).fill(0xff)));
  expect(() => record.pairs).toThrow("The record's data ends at byte 12, before byte 34359738364");
  // Flags may lie beyond the end of the data, so small counts skip the length check. From 2 ** 20
  // elements on, it applies to them as well.
  expect(() => record.clear).toThrow(RangeError);
});

it('does not compile with a row that needs a member that the record does not have', () => {
  const scaled = { value: i16(0, { times: (record: { readonly factor: number }) => record.factor }) };
  expect(withFields(HeaderedRecord, { ...scaled, factor: u8(2) })).toBeDefined();
  // @ts-expect-error There is no factor.
  expect(withFields(HeaderedRecord, scaled)).toBeDefined();
});
