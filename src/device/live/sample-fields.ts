/*
 * Tells, for each kind of sample, which values are taken from its records and how a window of them
 * becomes one average and a series. Each table maps a field's name to a reader built with the
 * helpers of sample-window: `sampled` and `listed` combine the whole window, while `lastSampled`
 * and `latest` use its newest record. `averageOf` runs a table's fields in their order, so a
 * derived field must stand after those it reads: the speed follows the spread of the track fields,
 * and velocities of 3 and 4 give 5. Small converters change units and replace invalid values with
 * NaN before anything is combined.
 */
import { DataRecord } from '../../records';
import { meanOfDegrees, meanOfRadians } from './aggregate';
import {
  alsoInSeries,
  derived,
  lastSampled,
  latest,
  listed,
  notInSeries,
  sampled,
  type FieldTable,
} from './sample-window';
import type { TalvaneRecords } from './talvane-records';

/**
 * The AHRS table is checked against this union, so its callbacks can use only members that both
 * versions of the record have.
 */
type AhrsData = TalvaneRecords['AhrsDataV1' | 'AhrsDataV2'];
/**
 * Bottom track and water track share one table. A member that exists in just one of the two
 * classes would not compile there.
 */
export type TrackData = TalvaneRecords['BottomTrackData' | 'WaterTrackData'];
type SpectrumData = TalvaneRecords['SpectrumDataV3'];

/**
 * Shown as the mode until the first INS or AHRS sample arrives; from then on the text comes from
 * the record.
 */
const UNKNOWN_MODE = 'Unrecognized operation mode';
/**
 * The starting configuration of both kinds of profiles. `startingValues` passes on this very
 * object, and its freeze is shallow, so a change to it would show in the starting values of both.
 */
const BEAM = { coordinateSystem: 'Beam' };

/**
 * `sampled` and `lastSampled` replace undefined with NaN only after their callback has run, so a
 * missing angle must be handled here, before the arithmetic. 180 becomes about 3.1416.
 */
const radians = (degrees: number | undefined) => (degrees === undefined ? NaN : (degrees * Math.PI) / 180);
/** Converts a group, whose members are decoded from the record's bytes when they are read, into plain values. */
const plain = <Group extends object>(group: Group) => DataRecord.flattenGetters(group) as Group;
/** Records contain bar, but averages are in Pa. Only the INS averages stay in bar. */
const pascal = (bar: number) => bar * 100_000;
/** A figure of merit of exactly 0 means that it is unknown. */
const merit = (value: number) => (value === 0 ? NaN : value);
/**
 * NaN keeps the place of an invalid sample, so that a series stays aligned with its `timeStamp`
 * list: the samples 2, 7 (invalid) and 3 become 2, NaN, 3 beside three times. The value is read
 * from the record even if the flag is false, because arguments are evaluated before the call.
 */
const validOr = (isValid: boolean, value: number) => (isValid ? value : NaN);

/**
 * Builds the starting value of a status, in which each named flag is false. Readers therefore find
 * a complete object before the first sample: `flags('latLonIsValid')` gives `{ latLonIsValid:
 * false }`. The names are only used for this start; later statuses come from the record.
 */
function flags<Name extends string>(...names: Name[]): Record<Name, boolean> {
  // `Object.fromEntries` forgets the names in its type, so the cast restores them for `latest`,
  // whose start and callback must agree on one type.
  return Object.fromEntries(names.map((name) => [name, false])) as Record<Name, boolean>;
}

/** Joins the cells of all beams, beam by beam. */
function flatCells(beams: readonly ArrayLike<number>[]): Float64Array {
  // The total length is needed first, because a typed array cannot grow. The initial 0 makes an
  // empty list of beams give an empty array.
  const cells = new Float64Array(beams.reduce((length, beam) => length + beam.length, 0));
  // Where the next beam starts. Three beams of 4 cells are written at 0, 4 and 8 into an array of
  // 12, so cell 1 of the second beam is at index 5.
  let offset = 0;
  for (const beam of beams) {
    // `set` throws a `RangeError` if the values do not fit, which the summed length rules out.
    cells.set(beam, offset);
    offset += beam.length;
  }
  return cells;
}

/**
 * The status is not in the series, since `latest` leaves its fields out by default. The
 * temperature is taken out explicitly, but is still averaged. `satisfies` checks the table and
 * keeps the exact type of each field, from which `Average` and `Series` derive their members; an
 * annotation as `FieldTable` would lose the names.
 */
const imuFields = {
  status: latest(
    (record) => plain(record.status),
    flags(
      'isValid',
      'hasChecksumError',
      'hasDataPathOverrun',
      'hasFlashUpdateFailure',
      'hasSpiComError',
      'hasLowVoltage',
      'hasSensorFailure',
      'hasMemoryFailure',
      'hasClockError',
      'hasGyro1Failure',
      'hasGyro2Failure',
      'hasAccelerometerFailure',
    ),
  ),
  gyroX: sampled((record) => record.gyro.x),
  gyroY: sampled((record) => record.gyro.y),
  gyroZ: sampled((record) => record.gyro.z),
  accelerometerX: sampled((record) => record.accelerometer.x),
  accelerometerY: sampled((record) => record.accelerometer.y),
  accelerometerZ: sampled((record) => record.accelerometer.z),
  temperature: notInSeries(sampled((record) => record.temperature)),
} satisfies FieldTable<TalvaneRecords['ImuData']>;

/** Angles are in degrees, the pressure is in bar. */
const insFields = {
  statusIns: latest((record) => plain(record.statusIns), flags('latLonIsValid')),
  serial: latest((record) => record.serialNumber, 0),
  mode: latest((record) => record.operationModeString, UNKNOWN_MODE),
  fomFc1: notInSeries(sampled((record) => merit(record.fomFc1))),
  fomIns: notInSeries(sampled((record) => merit(record.fomIns))),
  roll: lastSampled((record) => record.ahrsData.roll),
  pitch: lastSampled((record) => record.ahrsData.pitch),
  heading: lastSampled((record) => record.ahrsData.heading),
  depth: sampled((record) => record.depth),
  courseOverGround: sampled((record) => record.courseOverGround, meanOfDegrees),
  temperature: notInSeries(sampled((record) => record.temperature)),
  pressure: sampled((record) => record.pressure),
  altitude: sampled((record) => record.altitude),
  latitude: lastSampled((record) => record.latitude),
  longitude: lastSampled((record) => record.longitude),
  positionNedX: sampled((record) => record.positionNed.x),
  positionNedY: sampled((record) => record.positionNed.y),
  positionNedZ: sampled((record) => record.positionNed.z),
  velocityNedX: sampled((record) => record.velocityNed.x),
  velocityNedY: sampled((record) => record.velocityNed.y),
  velocityNedZ: sampled((record) => record.velocityNed.z),
  velocityVehicleX: sampled((record) => record.velocityVehicle.x),
  velocityVehicleY: sampled((record) => record.velocityVehicle.y),
  velocityVehicleZ: sampled((record) => record.velocityVehicle.z),
  speedOverGround: sampled((record) => record.speedOverGround),
  turnRateX: sampled((record) => record.turnRate.x),
  turnRateY: sampled((record) => record.turnRate.y),
  turnRateZ: sampled((record) => record.turnRate.z),
} satisfies FieldTable<TalvaneRecords['InsDataV2']>;

/** In a record without an attitude block, the values of the attitude are undefined. */
const ahrsFields = {
  serial: latest((record) => record.serialNumber, 0),
  mode: latest((record) => record.operationModeString, UNKNOWN_MODE),
  fomFc1: notInSeries(sampled((record) => merit(record.fomFc1))),
  fomAhrs: notInSeries(sampled((record) => merit(record.fomAhrs))),
  roll: lastSampled((record) => radians(record.ahrsData.roll)),
  pitch: lastSampled((record) => radians(record.ahrsData.pitch)),
  heading: lastSampled((record) => radians(record.ahrsData.heading)),
  quaternionW: sampled((record) => record.ahrsData.quaternionW),
  quaternionX: sampled((record) => record.ahrsData.quaternionX),
  quaternionY: sampled((record) => record.ahrsData.quaternionY),
  quaternionZ: sampled((record) => record.ahrsData.quaternionZ),
  declination: lastSampled((record) => radians(record.declination)),
  depth: sampled((record) => record.depth),
} satisfies FieldTable<AhrsData>;

/**
 * The status is that of the newest record in the window, while the three axes are combined over
 * the whole window. A flag that was set only in an earlier record is therefore not visible in the
 * average.
 */
const magnetometerFields = {
  status: latest(
    (record) => plain(record.status),
    flags('isCompensatedForHardIron', 'dvlActive', 'dvlAcousticsActive', 'dvlTransmitterActive'),
  ),
  magnetometerX: sampled((record) => record.magnetometer.x),
  magnetometerY: sampled((record) => record.magnetometer.y),
  magnetometerZ: sampled((record) => record.magnetometer.z),
} satisfies FieldTable<TalvaneRecords['MagnetometerData']>;

/**
 * `pointUsedInEstimation` describes the newest point only, whereas the coordinates combine the
 * points of the window. To relate single points to their times, use the series, which has one
 * entry per record for each coordinate.
 */
const fieldCalibrationFields = {
  status: latest((record) => plain(record.status), flags('pointUsedInEstimation')),
  newPointX: sampled((record) => record.newPoint.x),
  newPointY: sampled((record) => record.newPoint.y),
  newPointZ: sampled((record) => record.newPoint.z),
  fom: sampled((record) => record.fom),
  coverage: sampled((record) => record.coverage),
} satisfies FieldTable<TalvaneRecords['FieldCalibrationData']>;

/**
 * Distance and quality become NaN in a record whose own flag is false, so the check is made per
 * sample and not with the newest status. Pressure and temperature are passed on whatever their
 * flags say; a reader finds these flags in `status`. The pressure is converted for each sample, so
 * average and series are both in Pa: 1.5 bar becomes 150,000.
 */
const altimeterFields = {
  serialNumber: latest((record) => record.serialNumber, 0),
  status: latest(
    (record) => plain(record.status),
    flags('altimeterDistanceValid', 'altimeterQualityValid', 'pressureValid', 'temperatureValid'),
  ),
  temperature: notInSeries(sampled((record) => record.temperature)),
  pressure: sampled((record) => pascal(record.pressure)),
  altimeterDistance: sampled((record) =>
    validOr(record.status.altimeterDistanceValid, record.altimeterDistance),
  ),
  altimeterQuality: notInSeries(
    sampled((record) => validOr(record.status.altimeterQualityValid, record.altimeterQuality)),
  ),
  soundSpeed: notInSeries(sampled((record) => record.soundSpeed)),
} satisfies FieldTable<TalvaneRecords['AltimeterData']>;

/**
 * Has neither status nor serial number, so a window yields just the pressure, in Pa, besides the
 * members that each average and series has.
 */
const fastPressureFields = {
  pressure: sampled((record) => pascal(record.pressure)),
} satisfies FieldTable<TalvaneRecords['FastPressureData']>;

/** The common fields of both kinds of profiles. */
const profileFields = {
  serialNumber: latest((record) => record.serialNumber, 0),
  soundSpeed: sampled((record) => record.soundSpeed),
  temperature: sampled((record) => record.temperature),
  pressure: sampled((record) => pascal(record.pressure)),
  cellSize: alsoInSeries(latest((record) => record.cellSize, 1)),
  blankingDistance: alsoInSeries(latest((record) => record.blankingDistance, 0)),
  numberOfCells: alsoInSeries(latest((record) => record.numberOfCells, 1)),
  configuration: alsoInSeries(latest((record) => plain(record.configuration), BEAM)),
} satisfies FieldTable<TalvaneRecords['CurrentProfileData' | 'AdcpData']>;

/**
 * Velocity, amplitude and correlation are flattened in the same way, so an index means the same
 * beam and cell in all three if their beams have equal lengths. Combining element by element also
 * relies on the layout staying the same within a window. The series holds one flat array per
 * record, but only the newest cell size, number of cells and configuration, which then stand for
 * the whole window.
 */
const currentProfileFields = {
  ...profileFields,
  ambiguityVelocity: sampled((record) => record.ambiguityVelocity),
  velocityData: listed((record) => flatCells(record.velocityData)),
  amplitudeData: listed((record) => flatCells(record.amplitudeData)),
  correlationData: listed((record) => flatCells(record.correlationData)),
} satisfies FieldTable<TalvaneRecords['CurrentProfileData']>;

/**
 * Angles are converted to radians before they are combined, so the heading needs the mean for
 * radians, while the longitude stays in degrees and uses the one for degrees. A plain mean would
 * fail where the values wrap around: headings of 359 and 1 degrees would give 180, the opposite
 * direction. Unlike in the INS and AHRS tables, roll, pitch and heading are combined over the
 * window here. The status is also in the series, as the newest value and not as a list.
 */
const adcpFields = {
  ...profileFields,
  status: alsoInSeries(
    latest(
      (record) => plain(record.status),
      flags(
        'highTilt',
        'invalidVelocity',
        'estimatedPosition',
        'invalidEarthCoordinates',
        'vehicleVelocityRemovedUsingInsVelocity',
        'binMapping',
        'positionInEnu',
      ),
    ),
  ),
  positionX: sampled((record) => record.positionX),
  positionY: sampled((record) => record.positionY),
  positionZ: sampled((record) => record.positionZ),
  longitude: sampled((record) => record.longitude, meanOfDegrees),
  latitude: sampled((record) => record.latitude),
  roll: sampled((record) => radians(record.roll)),
  pitch: sampled((record) => radians(record.pitch)),
  heading: sampled((record) => radians(record.heading), meanOfRadians),
  depth: sampled((record) => record.depth),
  altitude: sampled((record) => record.altitude),
  velocityData: listed((record) => flatCells(record.velocityData)),
} satisfies FieldTable<TalvaneRecords['AdcpData']>;

/**
 * The frequencies are 0 before the first sample, but NaN if a record has none, so the two cases
 * can be told apart. In the series, `bins` and both frequencies are single values from the newest
 * record, next to one array per record for each beam.
 */
const spectrumFields = {
  bins: alsoInSeries(latest((record) => record.beamsAndBins.numberOfBins, 0)),
  startFrequency: alsoInSeries(latest((record) => record.spectrumData.startFrequency ?? NaN, 0)),
  stepFrequency: alsoInSeries(latest((record) => record.spectrumData.stepFrequency ?? NaN, 0)),
  frequencyBeam1: listed((record) => spectrumOfBeam(record, 0)),
  frequencyBeam2: listed((record) => spectrumOfBeam(record, 1)),
  frequencyBeam3: listed((record) => spectrumOfBeam(record, 2)),
} satisfies FieldTable<SpectrumData>;

/**
 * The table above can use this function before its declaration, because function declarations are
 * hoisted. Beams are counted from 0 here, but from 1 in the names of the fields.
 */
function spectrumOfBeam(record: SpectrumData, beam: number): Float64Array {
  // A record without frequency data, or without this beam, gives an empty array instead of an
  // error. `listed` needs a `Float64Array`, hence the conversion.
  return Float64Array.from(record.spectrumData.frequencyData?.[beam] ?? []);
}

/** The fields of both bottom track and water track. */
const trackFields = {
  status: latest(
    (record) => plain(record.status),
    flags(
      'beam1VelocityValid',
      'beam2VelocityValid',
      'beam3VelocityValid',
      'beam1DistanceValid',
      'beam2DistanceValid',
      'beam3DistanceValid',
      'beam1FomValid',
      'beam2FomValid',
      'beam3FomValid',
      'xVelocityValid',
      'yVelocityValid',
      'zVelocityValid',
      'xFomValid',
      'yFomValid',
      'zFomValid',
      'pressureValid',
      'temperatureValid',
    ),
  ),
  serialNumber: latest((record) => record.serialNumber, 0),
  temperature: sampled((record) => record.temperature),
  pressure: sampled((record) => pascal(record.pressure)),
  soundSpeed: sampled((record) => record.soundSpeed),
  velocityBeam1: sampled((record) => validOr(record.status.beam1VelocityValid, record.velocityBeam1)),
  velocityBeam2: sampled((record) => validOr(record.status.beam2VelocityValid, record.velocityBeam2)),
  velocityBeam3: sampled((record) => validOr(record.status.beam3VelocityValid, record.velocityBeam3)),
  distanceBeam1: sampled((record) => validOr(record.status.beam1DistanceValid, record.distanceBeam1)),
  distanceBeam2: sampled((record) => validOr(record.status.beam2DistanceValid, record.distanceBeam2)),
  distanceBeam3: sampled((record) => validOr(record.status.beam3DistanceValid, record.distanceBeam3)),
  fomBeam1: sampled((record) => validOr(record.status.beam1FomValid, record.fomBeam1)),
  fomBeam2: sampled((record) => validOr(record.status.beam2FomValid, record.fomBeam2)),
  fomBeam3: sampled((record) => validOr(record.status.beam3FomValid, record.fomBeam3)),
  dtBeam1: sampled((record) => record.dtBeam1),
  dtBeam2: sampled((record) => record.dtBeam2),
  dtBeam3: sampled((record) => record.dtBeam3),
  timeVelBeam1: sampled((record) => record.timeVelBeam1),
  timeVelBeam2: sampled((record) => record.timeVelBeam2),
  timeVelBeam3: sampled((record) => record.timeVelBeam3),
  velocityX: sampled((record) => validOr(record.status.xVelocityValid, record.velocityX)),
  velocityY: sampled((record) => validOr(record.status.yVelocityValid, record.velocityY)),
  velocityZ: sampled((record) => validOr(record.status.zVelocityValid, record.velocityZ)),
  fomX: notInSeries(sampled((record) => validOr(record.status.xFomValid, record.fomX))),
  fomY: notInSeries(sampled((record) => validOr(record.status.yFomValid, record.fomY))),
  fomZ: notInSeries(sampled((record) => validOr(record.status.zFomValid, record.fomZ))),
  dtXYZ: sampled((record) => record.dtXYZ),
} satisfies FieldTable<TrackData>;

/** The speed over ground or through the water. */
const speed = derived(({ velocityX, velocityY }: { velocityX: number; velocityY: number }) =>
  Math.sqrt(velocityX ** 2 + velocityY ** 2),
);

/** The sampled fields of each kind of record. */
export const sampleFields = {
  imu: imuFields,
  ins: insFields,
  ahrs: ahrsFields,
  magnetometer: magnetometerFields,
  fieldCalibration: fieldCalibrationFields,
  altimeter: altimeterFields,
  fastPressure: fastPressureFields,
  currentProfile: currentProfileFields,
  adcp: adcpFields,
  spectrum: spectrumFields,
  bottomTrack: { ...trackFields, bt: speed },
  waterTrack: { ...trackFields, wt: speed },
};

/**
 * Follows from the keys above, so a new table becomes a kind without further changes here. The
 * accumulator lists its kinds from the same object and gives each one a buffer.
 */
export type SampleKind = keyof typeof sampleFields;
