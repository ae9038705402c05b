/*
 * Checks the record classes against bytes from simulated instrument builders. Each row of the
 * table of cases pairs such bytes with the values expected from them, and the same rows drive the
 * tests of the members, of the column reader and of the export columns. The constants before the
 * table come in pairs, one for the builder's input and one for the expected output, because the
 * two differ in shape and sometimes in value. The later tests cut or patch single records to show
 * what happens when data ends early or when one member decides how another is read.
 */
import { describe, expect, it } from 'vitest';
import {
  buildAdcp,
  buildAhrs,
  buildAltimeter,
  buildBottomTrack,
  buildCurrentProfile,
  buildFastPressure,
  buildFieldCalibration,
  buildImu,
  buildIns,
  buildMagnetometer,
  buildSpectrum,
  buildText,
  buildWaterTrack,
  frameRecord,
} from '../../../tests/instrument/records';
import { wrongColumns } from '../../../tests/records/column-check';
import { talvaneDataTypes } from '.';

/**
 * May 6, 2024, 07:08:09.250 UTC, since months count from 0, plus an eighth of a millisecond. The
 * fraction reaches only microSeconds: 250 ms + 0.125 ms = 250125 µs. An eighth has an exact binary
 * form, so the sum isn't rounded.
 */
const time = Date.UTC(2024, 4, 6, 7, 8, 9, 250) + 0.125;
/**
 * Input for the builders. The serial number isn't among the common expected values because some
 * classes, such as ImuData, have no such member.
 */
const common = { time, serialNumber: 300_123 };
/**
 * What the shared members must return for the time above. The date is rounded down because a Date
 * holds whole milliseconds, and the rest must appear in microSeconds.
 */
const commonValues = {
  isValid: true,
  checkSumOk: true,
  flags: { isSystemClock: true },
  timeStamp: 1_714_979_289,
  microSeconds: 250_125,
  dateTime: new Date(Math.floor(time)),
};

/**
 * Three different components, so that swapped axes are noticed. Quarters survive storage as 32-bit
 * floats unchanged, which allows exact comparison: vector(1) is 1, 1.25 and 1.5.
 */
const vector = (first: number) => ({ x: first, y: first + 0.25, z: first + 0.5 });
/**
 * Converts a builder's array to the separate members of a record. Each character of the second
 * argument is one ending, so 'velocity', 'XYZ' and [-3, -3.25, -3.5] give velocityX, velocityY and
 * velocityZ.
 */
const numbered = (name: string, ends: string, values: readonly number[]) =>
  Object.fromEntries(values.map((value, index) => [name + ends[index], value]));
/**
 * Expects the named flags to be true. Flags that aren't named go unchecked, so one that must be
 * false has to be listed separately, as temperatureValid is for the altimeter.
 */
const allSet = (...names: string[]) => Object.fromEntries(names.map((name) => [name, true]));

/**
 * Input for AHRS and INS records. The fractions are exact in 32-bit floats, so no tolerance is
 * needed.
 */
const attitude = {
  roll: 1.5,
  pitch: -2.25,
  heading: 123.5,
  declination: 4.5,
  depth: 50.25,
  operationMode: 0,
};
/**
 * The angles are flat in the input but belong to ahrsData in the record. The empty objects for
 * status and error only require that these members are objects, whatever flags they contain.
 */
const attitudeValues = {
  ...commonValues,
  status: {},
  serialNumber: 300_123,
  error: {},
  operationMode: 0,
  operationModeString: 'Field calibration',
  ahrsData: expect.objectContaining({ roll: 1.5, pitch: -2.25, heading: 123.5 }),
  declination: 4.5,
  depth: 50.25,
};
/**
 * Expected values, kept apart from the input below because the time becomes several members with
 * other names.
 */
const waterValues = { serialNumber: 300_123, soundSpeed: 1482.5, temperature: 7.5, pressure: 5.25 };
/**
 * The altimeter case overrides the temperature with null, for which it expects a temperature of 0
 * and a cleared validity flag.
 */
const water = { ...common, soundSpeed: 1482.5, temperature: 7.5, pressure: 5.25 };

/**
 * All numbers differ, so a member that reads its neighbor's offset returns a recognizably wrong
 * value. They are also exact in 32-bit floats.
 */
const track = {
  ...water,
  velocityBeams: [0.5, 0.625, 0.75],
  distanceBeams: [12, 12.25, 12.5],
  fomBeams: [1, 1.25, 1.5],
  dtBeams: [-1, -1.25, -1.5],
  timeVelBeams: [2, 2.25, 2.5],
  velocity: [-3, -3.25, -3.5],
  fom: [4, 4.25, 4.5],
  dtXYZ: 5,
} as const;
/**
 * Used for both bottom track and water track, whose members have the same names and offsets. The
 * arrays of the input turn into members such as velocityBeam1.
 */
const trackValues = {
  ...commonValues,
  ...waterValues,
  error: {},
  ...numbered('velocityBeam', '123', track.velocityBeams),
  ...numbered('distanceBeam', '123', track.distanceBeams),
  ...numbered('fomBeam', '123', track.fomBeams),
  ...numbered('dtBeam', '123', track.dtBeams),
  ...numbered('timeVelBeam', '123', track.timeVelBeams),
  ...numbered('velocity', 'XYZ', track.velocity),
  ...numbered('fom', 'XYZ', track.fom),
  dtXYZ: 5,
};

/**
 * Three rows for beams or axes with two cells each, in m/s. Stored in mm/s as signed 16-bit
 * integers, 32.767 and -32.767 are the outermost usable values, because -32768 marks a missing
 * one. NaN asks the builder for that mark.
 */
const cells = [
  [0.009, -0.001],
  [NaN, 32.767],
  [-32.767, 0],
] as const;
/**
 * The values as the class computes them. The product 9 * 0.001 is 0.009000000000000001 in floating
 * point, so a literal 0.009 would not be equal. A missing value reads as -Infinity, not as the NaN
 * of the input.
 */
const velocities = [
  [9 * 0.001, -0.001],
  [-Infinity, 32.767],
  [-32.767, 0],
];
/**
 * Input shared by the ADCP and current profile cases, which add their own matrices of the same
 * dimensions.
 */
const profile = { ...water, velocityData: cells, cellSize: 2.5, blankingDistance: 0.75 };
/**
 * The count of 2 isn't in the input: it follows from the length of the rows in the velocity data,
 * and the record uses it for the dimensions of its matrices.
 */
const profileValues = {
  ...commonValues,
  ...waterValues,
  cellSize: 2.5,
  blankingDistance: 0.75,
  numberOfCells: 2,
  velocityData: velocities,
};

// The bytes come from the simulated instrument, which does not use these classes.
const cases: [keyof typeof talvaneDataTypes, label: string, Uint8Array, values: object][] = [
  [
    'AhrsDataV1',
    'AHRS',
    buildAhrs({ ...common, ...attitude, version: 1, fomAhrs: 255, fomFc1: 3 }),
    { ...attitudeValues, fomAhrs: 255, fomFc1: 3 },
  ],
  [
    'AhrsDataV2',
    'AHRS',
    buildAhrs({ ...common, ...attitude, fomAhrs: 0.5, fomFc1: 0.25 }),
    { ...attitudeValues, fomAhrs: 0.5, fomFc1: 0.25 },
  ],
  [
    'InsDataV2',
    'INS',
    buildIns({
      ...common,
      ...attitude,
      fomAhrs: 0.5,
      fomFc1: 0.25,
      fomIns: 0.75,
      latLonIsValid: true,
      courseOverGround: 270.5,
      temperature: 8.5,
      pressure: 6.25,
      altitude: 12.5,
      latitude: 59.123456789,
      longitude: -10.987654321,
      positionNed: vector(1),
      velocityNed: vector(2),
      velocityVehicle: vector(3),
      speedOverGround: 4,
      turnRate: vector(5),
    }),
    {
      ...attitudeValues,
      fomAhrs: 0.5,
      fomFc1: 0.25,
      fomIns: 0.75,
      statusIns: { latLonIsValid: true },
      courseOverGround: 270.5,
      temperature: 8.5,
      pressure: 6.25,
      altitude: 12.5,
      latitude: 59.123456789,
      longitude: -10.987654321,
      positionNed: vector(1),
      velocityNed: vector(2),
      velocityVehicle: vector(3),
      speedOverGround: 4,
      turnRate: vector(5),
    },
  ],
  [
    'ImuData',
    'IMU',
    buildImu({
      ...common,
      status: { isValid: true, hasDataPathOverrun: true, hasAccelerometerFailure: true },
      accelerometer: vector(1),
      gyro: vector(2),
      temperature: 15.5,
    }),
    {
      ...commonValues,
      status: expect.objectContaining({
        isValid: true,
        hasChecksumError: false,
        hasDataPathOverrun: true,
        hasGyro2Failure: false,
        hasAccelerometerFailure: true,
      }),
      accelerometer: vector(1),
      gyro: vector(2),
      temperature: 15.5,
    },
  ],
  [
    'MagnetometerData',
    'Magnetometer',
    buildMagnetometer({ ...common, status: { dvlAcousticsActive: true }, magnetometer: vector(1) }),
    {
      ...commonValues,
      status: {
        isCompensatedForHardIron: false,
        dvlActive: false,
        dvlAcousticsActive: true,
        dvlTransmitterActive: false,
      },
      magnetometer: vector(1),
    },
  ],
  [
    'FieldCalibrationData',
    'Field Calibration',
    buildFieldCalibration({
      ...common,
      pointUsedInEstimation: true,
      hardIron: vector(1),
      softIronMatrix: [1, 2, 3, 4, 5, 6, 7, 8, 9],
      newPoint: vector(2),
      fom: 3.5,
      coverage: 0.25,
    }),
    {
      ...commonValues,
      status: { pointUsedInEstimation: true },
      hardIron: vector(1),
      softIronMatrix: [
        [1, 2, 3],
        [4, 5, 6],
        [7, 8, 9],
      ],
      newPoint: vector(2),
      fom: 3.5,
      coverage: 0.25,
    },
  ],
  ['FastPressureData', 'FastPressure', buildFastPressure({ ...common, pressure: 5.25 }), { pressure: 5.25 }],
  [
    'AltimeterData',
    'Altimeter',
    buildAltimeter({ ...water, altimeterDistance: 12.5, altimeterQuality: 65_535, temperature: null }),
    {
      ...commonValues,
      ...waterValues,
      status: {
        ...allSet('altimeterDistanceValid', 'altimeterQualityValid', 'pressureValid'),
        temperatureValid: false,
      },
      temperature: 0,
      altimeterDistance: 12.5,
      altimeterQuality: 65_535,
    },
  ],
  ['BottomTrackData', 'Bottom Track', buildBottomTrack(track), trackValues],
  ['WaterTrackData', 'Water Track', buildWaterTrack(track), trackValues],
  [
    'AdcpData',
    'ADCP',
    buildAdcp({
      ...profile,
      coordinateSystem: 'NED',
      status: { estimatedPosition: false, binMapping: true },
      position: [1, 2, 3],
      longitude: -10.987654321,
      latitude: 59.123456789,
      roll: 1.5,
      pitch: -2.25,
      heading: 123.5,
      depth: 50.5,
      altitude: 12.5,
      qcData: [
        [0x3f, 0xc0],
        [0x09, 0],
        [0, 0x20],
      ],
    }),
    {
      ...profileValues,
      configuration: { coordinateSystem: 'NED' },
      status: expect.objectContaining({ estimatedPosition: false, binMapping: true, positionInEnu: false }),
      ...numbered('position', 'XYZ', [1, 2, 3]),
      longitude: -10.987654321,
      latitude: 59.123456789,
      roll: 1.5,
      pitch: -2.25,
      heading: 123.5,
      depth: 50.5,
      altitude: 12.5,
      qcData: [
        [
          allSet(
            'lowAmplitude',
            'lowCorrelation',
            'amplitudeSpike',
            'beyondSurfaceBottom',
            'sidelobeInterference',
            'velocitySpike',
          ),
          expect.objectContaining({ lowAmplitude: false, velocitySpike: false }),
        ],
        [
          expect.objectContaining({ lowAmplitude: true, lowCorrelation: false, beyondSurfaceBottom: true }),
          expect.anything(),
        ],
        [expect.anything(), expect.objectContaining({ sidelobeInterference: false, velocitySpike: true })],
      ],
    },
  ],
  [
    'CurrentProfileData',
    'Current Profile',
    buildCurrentProfile({
      ...profile,
      coordinateSystem: 'Beam',
      ambiguityVelocity: -1,
      amplitudeData: [
        [127.5, 1],
        [2, 3],
        [4, 5],
      ],
      correlationData: [
        [100, 1],
        [2, 3],
        [4, 5],
      ],
    }),
    {
      ...profileValues,
      configuration: { coordinateSystem: 'Beam' },
      ambiguityVelocity: -1,
      amplitudeData: [
        [127.5, 1],
        [2, 3],
        [4, 5],
      ],
      correlationData: [
        [100, 1],
        [2, 3],
        [4, 5],
      ],
    },
  ],
  [
    'SpectrumDataV3',
    'Spectrum',
    buildSpectrum({
      time: Date.UTC(2024, 4, 6, 7, 8, 9, 567) + 0.8,
      serialNumber: 300_123,
      error: { sensorReadFailure: true },
      statusExtended: { internalProcessing: true },
      orientation: 'ZDOWN',
      speedOfSound: 1482.5,
      temperature: -1.25,
      pressure: 50.123,
      heading: 359.99,
      pitch: -2.25,
      roll: 1.5,
      cellSize: 1.5,
      blanking: 0.5,
      batteryVoltage: 23.9,
      magnetometer: { x: 150, y: -20, z: 480 },
      accelerometer: { x: 0, y: -0.5, z: 1 },
      ambiguityVelocity: 5,
      ensembleCounter: 70_000,
      startFrequency: 400_000,
      stepFrequency: 1000,
      frequencyData: [
        [12.34, -1],
        [NaN, -327.67],
      ],
    }),
    {
      isValid: true,
      serialNumber: 300_123,
      dateTime: new Date(Date.UTC(2024, 4, 6, 7, 8, 9, 567)),
      microSeconds100: 5678,
      microSeconds: 800,
      speedOfSound: 1482.5,
      temperature: -1.25,
      pressure: 50.123,
      heading: 359.99,
      pitch: -2.25,
      roll: 1.5,
      beamsAndBins: { numberOfBeams: 2, numberOfBins: 2 },
      cellSize: 1.5,
      blanking: 0.5,
      batteryVoltage: 23.9,
      magnetometer: { x: 150, y: -20, z: 480 },
      accelerometer: { x: 0, y: -0.5, z: 1 },
      ambiguityVelocity: 5,
      dataSetDescription: [0, 1, 2, -1],
      error: expect.objectContaining({ sensorReadFailure: true, tagErrorBeam1InPhase: false }),
      statusExtended: expect.objectContaining({ fileSystemFlush: false, internalProcessing: true }),
      status: expect.objectContaining({ wakeUpState: 'Power applied', orientation: 'ZDOWN' }),
      ensembleCounter: 70_000,
      spectrumData: {
        startFrequency: 400_000,
        stepFrequency: 1000,
        frequencyData: [
          [12.34, -1],
          [-Infinity, -327.67],
        ],
      },
    },
  ],
  ['StringData', 'String Data', buildText('\ufeff  ID,SN=5\0\0\r\n'), { isValid: true, string: 'ID,SN=5' }],
];

// These tests run over the whole table, so a new row is covered by them without further code.
describe('the records of the simulated instrument', () => {
  // The elements of a row become the arguments, and the first one, the class name, becomes the
  // title. The comparison ignores members that the row doesn't list, so a value is only checked
  // here if it is written in the table.
  it.each(cases)('%s', (name, label, bytes, values) => {
    const record = new talvaneDataTypes[name](bytes);
    expect([record.className, record.label]).toEqual([name, label]);
    // Workers and ring buffers receive copies, in which only plain values are preserved.
    expect(structuredClone(record.toObject())).toMatchObject(values);
  });

  // Byte 1 of a record is the length of its header and byte 2 its id. The column check gets the id
  // and the data without the header, and returns the columns whose values differ, so an empty list
  // means agreement.
  it.each(cases)('reads the same values from the columns of a truncated %s', (name, _, bytes) => {
    expect(wrongColumns(talvaneDataTypes[name], bytes[2], bytes.subarray(bytes[1]))).toEqual([]);
  });

  // Only the names from the cases are sorted. The test thus also requires that talvaneDataTypes
  // lists its classes alphabetically, and that each class has exactly one row.
  it('covers every class', () => {
    expect(cases.map(([name]) => name).sort()).toEqual(Object.keys(talvaneDataTypes));
  });
});

/** The same record with truncated data and correct checksums. */
const cutTo = (bytes: Uint8Array, length: number) => frameRecord(bytes[2], bytes.subarray(10, 10 + length));

// Truncated records still have correct checksums, so they count as valid and the failure appears
// only when a member is read.
describe('members that the data does not contain', () => {
  const { AhrsDataV2, ImuData, AdcpData, CurrentProfileData, BottomTrackData, SpectrumDataV3 } =
    talvaneDataTypes;

  it('fail with a RangeError, which the live data code recognizes by its text', () => {
    // With 36 bytes of data, fomFc1 is still inside and ahrsData is not. One unreadable member is
    // enough to make toObject fail, since it reads them all.
    const ahrs = new AhrsDataV2(cutTo(buildAhrs(), 36));
    expect(ahrs.isValid).toBe(true);
    expect(ahrs.fomFc1).toBe(0);
    expect(() => ahrs.ahrsData).toThrow(RangeError);
    expect(() => ahrs.toObject()).toThrow(RangeError);

    // velocityX takes bytes 96 to 99 and velocityY starts at 100, so the cut falls exactly between
    // two neighbors.
    const track = new BottomTrackData(cutTo(buildBottomTrack({ velocity: [0.5, 1, 1] }), 100));
    expect(track.velocityX).toBe(0.5);
    let failure: unknown;
    try {
      // Members are getters, so the mere access throws. The operator marks the value as
      // deliberately unused.
      void track.velocityY;
    } catch (error) {
      failure = error;
    }
    // An error converts to its name, a colon and its message. This checks that text and not the
    // class, as a reader would that has only the string.
    expect(String(failure).toLowerCase()).toContain('rangeerror:');
  });

  it('are read as 0 if they are flags', () => {
    // The status word starts at byte 12, so 13 bytes leave just its first 8 bits. Bit 0 is still
    // there, but bit 23 belongs to byte 14 and reads as false although it was set. The temperature
    // is a number and must fail instead of returning 0.
    const imu = new ImuData(cutTo(buildImu({ status: { isValid: true, hasClockError: true } }), 13));
    expect([imu.status.isValid, imu.status.hasClockError]).toEqual([true, false]);
    expect(() => imu.temperature).toThrow(RangeError);

    const qcData = [[0x3f], [0x3f], [0x3f]] as const;
    // One cell for each of three beams takes 6 bytes of velocities from byte 96. The seventh byte
    // is the first quality value, so only the first beam keeps its flags.
    const adcp = new AdcpData(cutTo(buildAdcp({ velocityData: [[1], [2], [3]], qcData }), 96 + 7));
    expect(adcp.velocityData).toEqual([[1], [2], [3]]);
    expect(adcp.qcData.map(([cell]) => cell.lowAmplitude)).toEqual([true, false, false]);
  });

  it('fail if they are words on which other members depend', () => {
    // Both words lie beyond the 20 bytes, yet they behave differently: the configuration fails,
    // while the status consists of flags and reads as false.
    const adcp = new AdcpData(cutTo(buildAdcp(), 20));
    expect(() => adcp.configuration).toThrow(RangeError);
    expect(adcp.status.highTilt).toBe(false);
    expect(() => new CurrentProfileData(cutTo(buildCurrentProfile(), 20)).configuration).toThrow(RangeError);

    // The status takes bytes 68 to 71, so this record lacks its last byte. The error flags at byte
    // 64 are complete.
    const spectrum = new SpectrumDataV3(cutTo(buildSpectrum(), 71));
    expect(spectrum.error.sensorReadFailure).toBe(false);
    expect(() => spectrum.status).toThrow(RangeError);
    // The two bytes of the blanking distance at 34 are present, but its unit comes from the
    // status, whose failure is passed on.
    expect(() => spectrum.blanking).toThrow(RangeError);
  });
});

describe('SpectrumDataV3', () => {
  const { SpectrumDataV3 } = talvaneDataTypes;

  it('has an empty spectrum if the record contains none, and fails if the spectrum is truncated', () => {
    // Without the configuration bit, the spectrum is an empty object, so toObject succeeds and
    // callers must expect its members to be undefined.
    const bytes = buildSpectrum({ configuration: { hasSpectrumData: false } });
    expect(new SpectrumDataV3(bytes).toObject()).toMatchObject({ spectrumData: {} });
    // The fixed members end at byte 76, so 150 bytes still contain the configuration and both
    // counts. The failure comes from the spectrum itself.
    expect(() => new SpectrumDataV3(cutTo(buildSpectrum(), 150)).spectrumData).toThrow(RangeError);
    // An empty matrix is a valid spectrum without rows and differs from a record that contains no
    // spectrum.
    expect(new SpectrumDataV3(buildSpectrum({ frequencyData: [] })).spectrumData.frequencyData).toEqual([]);
  });

  it('reads the blanking distance in the unit that the status defines', () => {
    // Stored as 150, in millimeters, as long as the status bit is clear.
    const bytes = buildSpectrum({ blanking: 0.15 });
    expect(new SpectrumDataV3(bytes).blanking).toBe(0.15);
    // The header has 10 bytes and the status starts at byte 68 of the data, lowest byte first, so
    // this sets its bit 1. The stored 150 now counts centimeters. A new record is created
    // afterwards because the status is cached in the old one.
    bytes[10 + 68] |= 0b10;
    expect(new SpectrumDataV3(bytes).blanking).toBe(1.5);
  });

  it('has no time stamp, by which exports recognize the other records', () => {
    // The operator also finds getters on the prototype chain. The spectrum lacks this one because
    // it extends the root class and not TalvaneRecord.
    expect('timeStamp' in new SpectrumDataV3(buildSpectrum())).toBe(false);
    expect('timeStamp' in new talvaneDataTypes.ImuData(buildImu())).toBe(true);
  });
});

describe('groups', () => {
  it('are cached if several readers need them, and created again otherwise', () => {
    const record = new talvaneDataTypes.InsDataV2(buildIns());
    // toBe compares identity, so equal contents would not be enough. Code that reads several
    // members of an uncached group should keep the group in a variable, because each access builds
    // another object.
    expect(record.status).toBe(record.status);
    expect(record.ahrsData).not.toBe(record.ahrsData);
  });
});

describe('export columns', () => {
  it(`begin with the base class's columns, in the order of the table`, () => {
    // The keys follow the tables and not the order property: dateTime has the lowest order, -2,
    // but still comes sixth. Members of a group are joined to its name with an underscore.
    const { exportConfig } = talvaneDataTypes.ImuData;
    expect(Object.keys(exportConfig).slice(0, 8)).toEqual([
      'version',
      'offsetOfData',
      'flags_isSystemClock',
      'timeStamp',
      'microSeconds',
      'dateTime',
      'status_isValid',
      'status_hasChecksumError',
    ]);
    // The same member appears in three spellings: gyro_z as the key, gyroZ as the name and gyro.z
    // as the path. A column without an order of its own gets 9999, which puts it after those that
    // have one.
    expect(exportConfig.gyro_z).toEqual({
      complex: false,
      level: 1,
      order: 9999,
      name: 'gyroZ',
      path: 'gyro.z',
      type: 'Num',
      description: ['Z axis value'],
      unit: 'rad/s',
    });
  });

  it.each(cases)('contain the values of %s, but not those of its header', (name, _, bytes) => {
    // Arrays and dates have other tags, such as [object Array], so they count as single values and
    // aren't searched for members.
    const isGroup = (value: unknown) => Object.prototype.toString.call(value) === '[object Object]';
    // Lists the dotted paths of all values, so { gyro: { x: 1 } } gives gyro.x. An empty group
    // contributes nothing, just as it has no columns.
    const pathsIn = (group: object): string[] =>
      Object.entries(group).flatMap(([member, value]) =>
        isGroup(value) ? pathsIn(value).map((path) => `${member}.${path}`) : [member],
      );
    // Compared with whole paths, so the header's isValid is left out while status.isValid of the
    // IMU stays.
    const header = ['isValid', 'checkSumOk', 'headerSize', 'id', 'family', 'dataSize'];
    const values = pathsIn(new talvaneDataTypes[name](bytes).toObject()).filter(
      (path) => !header.includes(path),
    );
    const columns = Object.values(talvaneDataTypes[name].exportConfig).map(({ path }) => path);
    // Both lists are sorted because only their contents matter here. A member without a column
    // fails the test, and so does a column without a member.
    expect(columns.sort()).toEqual(name === 'SpectrumDataV3' ? [] : values.sort());
  });

  it('have enough decimals for positions to a centimeter', () => {
    const { InsDataV2, AdcpData } = talvaneDataTypes;
    // A degree of latitude is about 111 km, so a step in the seventh decimal is about 1.1 cm. With
    // six decimals it would be 11 cm.
    for (const { exportConfig } of [InsDataV2, AdcpData]) {
      expect([exportConfig.latitude.precision, exportConfig.longitude.precision]).toEqual([7, 7]);
    }
  });
});
