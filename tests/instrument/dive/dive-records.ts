/*
 * Turns a moment of the simulated dive into the binary records that the instrument's sensors would
 * send. Each builder takes the true state from `diveAt`, converts it into what that sensor sees,
 * adds noise where it applies and hands the values to a `build` function. Vectors are north, east
 * and down until `toVehicle` turns them into the vehicle's axes. Since the records share one dive,
 * they agree with each other at the same moment.
 */
import { currentAt, diveAt, noise, product, toVehicle, type DiveState, type Turn } from './dive';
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
  buildWaterTrack,
  type AdcpValues,
  type Cells,
  type Estimates,
  type Vector,
} from '../records';

/** One moment of the measurement. */
export interface Moment {
  /** Time since the start of the dive. */
  seconds: number;
  /** Time in the record, in milliseconds. */
  time: number;
  isSystemClock: boolean;
  serialNumber: number;
  /** Undefined on a survey. */
  turn?: Turn;
  /** Hard iron of the vehicle, in gauss. */
  hardIron?: Vector;
}

/**
 * Latitude and longitude at which the dive's north and east are 0. Null if the instrument was not given its
 * position.
 */
export type Origin = { latitude: number; longitude: number } | null;

/**
 * Cell n lies `blankingDistance + n * cellSize` meters from the vehicle, so the first one is at
 * the blanking distance itself.
 */
export interface CellLayout {
  cellSize: number;
  blankingDistance: number;
  cells: number;
}

/**
 * Holds for latitude. For longitude it is multiplied by the cosine of the latitude. UPDATEPOS uses
 * the same value to place the origin, so both must change together.
 */
export const METERS_PER_DEGREE = 111_320;
/** Angle between the beams and the vehicle's downward axis, in radians. */
const BEAM_SLANT = (25 * Math.PI) / 180;
/**
 * Used when a moment brings no hard iron of its own, in gauss.
 */
const HARD_IRON: Vector = { x: 0.021, y: -0.034, z: 0.012 };
/**
 * North, east and down. Its horizontal part points about 4.3 degrees east of north, which
 * `compassError` takes as the true direction.
 */
const EARTH_FIELD: Vector = { x: 0.158, y: 0.012, z: 0.481 };
const GRAVITY = 9.819;

const pressureAt = (depth: number) => depth * 0.1007;
/**
 * Falls from 11.5 at the surface towards 6.5 in the deep. At 18 m it is about 8.3.
 */
const temperatureAt = (depth: number) => 6.5 + 5 * Math.exp(-depth / 18);
const water = ({ depth }: DiveState) => ({
  soundSpeed: 1478 + temperatureAt(depth),
  temperature: temperatureAt(depth),
  pressure: pressureAt(depth),
});
/**
 * A factor of -1 subtracts `b`.
 */
const add = (a: Vector, b: Vector, factor = 1): Vector => ({
  x: a.x + factor * b.x,
  y: a.y + factor * b.y,
  z: a.z + factor * b.z,
});
/**
 * Every axis asks for its own noise channel, so the three do not move in step.
 */
const shaken = (vector: Vector, amount: number, { seconds }: Moment): Vector => ({
  x: vector.x + amount * noise(seconds, 1),
  y: vector.y + amount * noise(seconds, 2),
  z: vector.z + amount * noise(seconds, 3),
});

export function ahrsRecord(
  moment: Moment,
  declination: number,
  { calibrating = false, headingError = 0 } = {},
): Uint8Array {
  const state = attitude(moment, declination);
  // Adding 720 keeps the sum positive for a large negative error, because `%` keeps the sign in
  // JavaScript. Heading 10 with an error of -30 gives 700, and so 340.
  const heading = (state.heading + headingError + 720) % 360;
  return buildAhrs({ ...moment, ...state, heading, operationMode: calibrating ? 0 : 2 });
}

/**
 * Without an origin the position is counted from latitude and longitude 0 and marked invalid,
 * while the position in meters stays usable.
 */
export function insRecord(moment: Moment, declination: number, origin: Origin): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  const { velocityNed } = state;
  const latitude = (origin?.latitude ?? 0) + state.north / METERS_PER_DEGREE;
  // Uses the latitude just computed, not that of the origin, which matches how UPDATEPOS converts
  // the way back.
  const degreeOfLongitude = METERS_PER_DEGREE * Math.cos((latitude * Math.PI) / 180);
  return buildIns({
    ...moment,
    ...attitude(moment, declination),
    ...water(state),
    fomIns: 0.4 + 0.1 * Math.sin(moment.seconds / 50),
    latLonIsValid: origin !== null,
    latitude,
    longitude: (origin?.longitude ?? 0) + state.east / degreeOfLongitude,
    courseOverGround: ((Math.atan2(velocityNed.y, velocityNed.x) * 180) / Math.PI + 360) % 360,
    speedOverGround: Math.hypot(velocityNed.x, velocityNed.y),
    altitude: state.altitude,
    positionNed: { x: state.north, y: state.east, z: state.depth },
    velocityNed,
    velocityVehicle: state.velocityVehicle,
    turnRate: state.turnRate,
  });
}

/**
 * A level vehicle at rest shows -9.819 on the z axis, as z points down and the sensor feels the
 * support against gravity. Turn rates are converted from degrees to radians.
 */
export function imuRecord(moment: Moment): Uint8Array {
  const { rotation, turnRate } = diveAt(moment.seconds, moment.turn);
  const radians = Math.PI / 180;
  return buildImu({
    ...moment,
    accelerometer: shaken(toVehicle(rotation, { x: 0, y: 0, z: -GRAVITY }), 0.02, moment),
    gyro: shaken(
      { x: turnRate.x * radians, y: turnRate.y * radians, z: turnRate.z * radians },
      0.001,
      moment,
    ),
    temperature: 18 + 2 * Math.sin(moment.seconds / 600),
  });
}

/**
 * The hard iron is added after the earth's field was turned into the vehicle's axes, because it is
 * fixed to the vehicle and turns with it.
 */
export function magnetometerRecord(moment: Moment): Uint8Array {
  const field = toVehicle(diveAt(moment.seconds, moment.turn).rotation, EARTH_FIELD);
  return buildMagnetometer({
    ...moment,
    magnetometer: shaken(add(field, moment.hardIron ?? HARD_IRON), 0.0008, moment),
    status: { dvlActive: true, dvlAcousticsActive: true },
  });
}

/** Error of the heading in degrees, with a calibration that might not match the vehicle's hard iron. */
export function compassError(
  { seconds, turn, hardIron = HARD_IRON }: Moment,
  calibration: { hardIron: Vector; softIron: readonly number[] },
): number {
  const { rotation } = diveAt(seconds, turn);
  const sample = add(toVehicle(rotation, EARTH_FIELD), hardIron);
  // Removes the calibrated hard iron first, then applies the soft iron matrix. With a matching
  // hard iron and an identity matrix only the earth's field is left, and the error is 0.
  const corrected = product(calibration.softIron, add(sample, calibration.hardIron, -1));
  const directionOf = ({ x, y }: Vector) => (Math.atan2(y, x) * 180) / Math.PI;
  // The difference is not wrapped and can exceed 180 degrees either way. `ahrsRecord` brings the
  // final heading back into range.
  return directionOf(EARTH_FIELD) - directionOf(product(rotation, corrected));
}

export function fastPressureRecord(moment: Moment): Uint8Array {
  return buildFastPressure({ ...moment, pressure: pressureAt(diveAt(moment.seconds, moment.turn).depth) });
}

/** The estimate of a field calibration after some time. It settles within one or two minutes. */
export function hardIronAfter(seconds: number, { x, y, z }: Vector = HARD_IRON): Vector {
  const settled = settledAfter(seconds);
  return { x: x * settled, y: y * settled, z: z * settled };
}

/**
 * Runs from 0 towards 1, with 0.63 after 40 seconds and 0.95 after 120.
 */
const settledAfter = (seconds: number) => 1 - Math.exp(-seconds / 40);

/** Without `turn`, the user turns the vehicle in every direction, so the points are spread over a sphere. */
export function fieldCalibrationRecord(moment: Moment): Uint8Array {
  const { seconds, turn, hardIron = HARD_IRON } = moment;
  const [around, up] = [seconds / 4, Math.sin(seconds / 7)];
  const field = Math.hypot(EARTH_FIELD.x, EARTH_FIELD.y, EARTH_FIELD.z);
  // The radius of the circle at height `up`, which keeps every point at the same distance from the
  // center. An `up` of 0.6 leaves 0.8 of the field for x and y.
  const flat = field * Math.sqrt(1 - up * up);
  const settled = settledAfter(seconds);
  const ball = { x: flat * Math.cos(around), y: flat * Math.sin(around), z: field * up };
  const point = turn ? toVehicle(diveAt(seconds, turn).rotation, EARTH_FIELD) : ball;
  // `hardIron` is set after the spread so that the record carries the estimate, not the true value
  // from the moment. The new point does contain the true one, which moves the center of the
  // sphere. The figure of merit falls from 4.8 towards 0.3 as the coverage grows.
  return buildFieldCalibration({
    ...moment,
    hardIron: hardIronAfter(seconds, hardIron),
    newPoint: shaken(add(point, hardIron), 0.003, moment),
    fom: 0.3 + 4.5 * (1 - settled),
    coverage: settled,
  });
}

/** If the seabed is more than `reach` meters away, every estimate fails. */
export function bottomTrackRecord(moment: Moment, reach: number): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  const failed = state.altitude > reach;
  const speed = shaken(state.velocityVehicle, 0.004, moment);
  return buildBottomTrack({
    ...moment,
    ...water(state),
    ...track(speed, failed),
    distanceBeams: estimates(
      [0, 1, 2].map((beam) => state.altitude + 0.3 * (beam - 1)),
      failed,
    ),
  });
}

/**
 * Measures the speed against the water 5 m below the vehicle. The current is subtracted while both
 * are still north, east and down, and the result is then turned into the vehicle's axes.
 */
export function waterTrackRecord(moment: Moment): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  const current = currentAt(state.depth + 5, moment.seconds);
  const speed = toVehicle(state.rotation, add(state.velocityNed, current, -1));
  return buildWaterTrack({
    ...moment,
    ...water(state),
    ...track(shaken(speed, 0.01, moment), false),
    distanceBeams: [5, 5, 5],
  });
}

export function altimeterRecord(moment: Moment, reach: number): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  const found = state.altitude <= reach;
  // Beyond the reach both values are null. Within it the quality drops by 60 per meter, so 50 m
  // gives 6000.
  return buildAltimeter({
    ...moment,
    ...water(state),
    altimeterDistance: found ? state.altitude + 0.02 * noise(moment.seconds, 4) : null,
    altimeterQuality: found ? Math.round(9000 - 60 * state.altitude) : null,
  });
}

export function currentProfileRecord(moment: Moment, layout: CellLayout, inBeams: boolean): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  // The vehicle's own speed is subtracted, so still water seems to move backwards past a moving
  // vehicle.
  const relative = cellVelocities(moment, layout, state, (velocity) => {
    const vehicle = toVehicle(state.rotation, add(velocity, state.velocityNed, -1));
    return inBeams ? beams(vehicle) : vehicle;
  });
  // Falls linearly with distance but not below 5 in the first beam. Amplitude at 10 m is 85 - 18 =
  // 67, and the other two beams show 66 and 65.
  const fade = (from: number, perMeter: number): Cells => {
    const row = Array.from({ length: layout.cells }, (_, cell) =>
      Math.round(Math.max(5, from - perMeter * (layout.blankingDistance + cell * layout.cellSize))),
    );
    return [row, row.map((value) => value - 1), row.map((value) => value - 2)];
  };
  return buildCurrentProfile({
    ...moment,
    ...water(state),
    ...layout,
    coordinateSystem: inBeams ? 'Beam' : 'Vehicle',
    velocityData: relative,
    amplitudeData: fade(85, 1.8),
    correlationData: fade(99, 1.6),
  });
}

export function adcpRecord(
  moment: Moment,
  layout: CellLayout,
  coordinateSystem: NonNullable<AdcpValues['coordinateSystem']>,
  options: { overGround: boolean; binMapping: boolean; origin: Origin },
): Uint8Array {
  const state = diveAt(moment.seconds, moment.turn);
  const velocityData = cellVelocities(moment, layout, state, (velocity) => {
    // Over ground the current is taken as it is. Otherwise the vehicle's speed is still contained
    // in the result.
    const seen = options.overGround ? velocity : add(velocity, state.velocityNed, -1);
    if (coordinateSystem === 'NED') return seen;
    // Swaps the horizontal axes and turns down into up: (1, 2, 3) becomes (2, 1, -3).
    if (coordinateSystem === 'ENU') return { x: seen.y, y: seen.x, z: -seen.z };
    const vehicle = toVehicle(state.rotation, seen);
    return coordinateSystem === 'Beam' ? beams(vehicle) : vehicle;
  });
  const inNed = coordinateSystem === 'NED';
  const { north, east, depth, altitude, roll, pitch, heading } = state;
  return buildAdcp({
    ...moment,
    ...water(state),
    ...layout,
    coordinateSystem,
    velocityData,
    position: inNed ? [north, east, depth] : [east, north, -depth],
    latitude: (options.origin?.latitude ?? 0) + north / METERS_PER_DEGREE,
    longitude: (options.origin?.longitude ?? 0) + (2 * east) / METERS_PER_DEGREE,
    roll,
    pitch,
    heading,
    depth,
    altitude,
    status: {
      invalidEarthCoordinates: options.origin === null,
      vehicleVelocityRemovedUsingInsVelocity: options.overGround,
      binMapping: options.binMapping,
      positionInEnu: !inNed,
    },
  });
}

/** Background noise with the Doppler unit's own peak in the middle, and a thin line such as a pump might cause. */
export function spectrumRecord(moment: Moment, narrow: boolean, ensembleCounter: number): Uint8Array {
  const bins = 1024;
  const span = narrow ? 250_000 : 1_000_000;
  const { depth, ...state } = diveAt(moment.seconds, moment.turn);
  // Dividing by one less than the number of bins puts the last bin exactly at the upper end, so
  // the narrow span runs from 875,000 to 1,125,000.
  return buildSpectrum({
    ...moment,
    family: 0x16,
    ensembleCounter,
    pressure: depth,
    heading: state.heading,
    pitch: state.pitch,
    roll: state.roll,
    startFrequency: 1_000_000 - span / 2,
    stepFrequency: span / (bins - 1),
    frequencyData: [0, 1, 2].map((beam) =>
      Array.from({ length: bins }, (_, bin) => {
        // The peak is centered on bin 512 and adds 16 there. About 205 bins away it has fallen to
        // roughly 5.9.
        const middle = ((bin - bins / 2) / (bins / 5)) ** 2;
        // Five bins wide and shifted by three per beam: bins 698 to 702 in the first, 701 to 705
        // in the second.
        const line = Math.abs(bin - 700 - 3 * beam) < 3 ? 14 : 0;
        return 18 + beam + 16 * Math.exp(-middle) + line + 2 * noise(moment.seconds + bin / 7, beam);
      }),
    ),
  });
}

function attitude({ seconds, turn }: Moment, declination: number) {
  const { roll, pitch, heading, depth } = diveAt(seconds, turn);
  return {
    roll,
    pitch,
    heading,
    depth,
    declination,
    fomAhrs: 0.8 + 0.2 * Math.sin(seconds / 40),
    fomFc1: 0.5,
  };
}

/**
 * Projects a velocity onto three beams spaced 120 degrees apart, returned as x, y and z. A speed
 * of 1 straight down gives 0.91 on each, while 1 forward gives 0.42 on the first and -0.21 on the
 * other two.
 */
function beams(vehicle: Vector): Vector {
  const along = (azimuth: number) =>
    Math.sin(BEAM_SLANT) * (vehicle.x * Math.cos(azimuth) + vehicle.y * Math.sin(azimuth)) +
    Math.cos(BEAM_SLANT) * vehicle.z;
  return { x: along(0), y: along((2 * Math.PI) / 3), z: along((4 * Math.PI) / 3) };
}

/**
 * A failure replaces all three values with null at once, never a single beam.
 */
function estimates(values: readonly number[], failed: boolean): Estimates {
  return (failed ? [null, null, null] : [...values]) as unknown as Estimates;
}

function track(speed: Vector, failed: boolean) {
  const beam = beams(speed);
  return {
    velocityBeams: estimates([beam.x, beam.y, beam.z], failed),
    fomBeams: estimates([0.003, 0.0034, 0.0031], failed),
    velocity: estimates([speed.x, speed.y, speed.z], failed),
    fom: estimates([0.005, 0.0052, 0.0018], failed),
  };
}

/** Cells below the seabed contain no value. */
function cellVelocities(
  { seconds }: Moment,
  { cells, blankingDistance, cellSize }: CellLayout,
  { depth, altitude }: DiveState,
  seen: (velocity: Vector) => Vector,
): Cells {
  // Ordered by axis or beam first and by cell second.
  const rows: [number[], number[], number[]] = [[], [], []];
  for (let cell = 0; cell < cells; cell++) {
    const distance = blankingDistance + cell * cellSize;
    // With an altitude of 3, a blanking distance of 0.5 and cells of 1 m, the cells at 0.5, 1.5
    // and 2.5 hold values and the one at 3.5 does not.
    const inWater = distance < altitude;
    const velocity = seen(currentAt(depth + distance, seconds));
    // Noise grows with distance: 0.004 close to the vehicle, 0.008 at 5 m.
    const spread = 0.004 * (1 + distance / 5);
    // Negative infinity marks a cell without a value, so each row keeps its full length and the
    // cells keep their positions.
    [velocity.x, velocity.y, velocity.z].forEach((value, axis) =>
      rows[axis]!.push(inWater ? value + spread * noise(seconds + cell, axis) : -Infinity),
    );
  }
  return rows;
}
