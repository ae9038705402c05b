/*
 * Declares, row by row, how the fields of the configuration form are labelled, what they start
 * with and how they are translated to and from command parameters. The names of the rows become
 * the names of the form's fields. Builders make most rows; the handwritten ones exist where a
 * field maps to two parameters, passes numbers through or is only read. Some fields share a
 * parameter: `instrument.mode` feeds `instrumentMode` and `insFormEnable`, and
 * `bottomTrack.bandwidth` feeds the narrowband flag and the percentage. In both pairs one partner
 * has no `toWire`, so the two cannot send conflicting values.
 */
import { bottomTrackDefaults, bottomTrackModes } from '../bottom-track';
import type { ParameterPath } from '../setup-commands';
import { choiceSetting, numberSetting, switchSetting, type Setting } from '../settings';
import { UNKNOWN_COORDINATE } from './mission-settings';

/**
 * The keys are the form's texts and the values are the words of the command, so 'Command' travels
 * as 'CMD'. `DataStreamChoice` is derived from the keys and grows with them.
 */
const dataStreams = { On: 'ON', Command: 'CMD', Data: 'DATA', Off: 'OFF' } as const;
export type DataStreamChoice = keyof typeof dataStreams;

/** The narrow bandwidth in percent of the main frequency. */
export const NARROW_BANDWIDTH = 6.25;
/**
 * Also in percent of the main frequency. This is the partner of a false narrowband flag, so
 * `btBandwidthReadable` writes it together with that flag.
 */
export const BROAD_BANDWIDTH = 25;

/**
 * Every data stream row is built here, so they all start as 'On' and offer the same choices;
 * `sensor` only affects the label.
 */
const dataStream = (path: ParameterPath, sensor: string) =>
  choiceSetting(path, { label: `${sensor} data stream`, choices: dataStreams, initial: 'On' });

/**
 * This object and the ones below are spread into rows that share a unit, a precision and mostly an
 * initial value, so a change here reaches all those rows. This one serves the altimeter, the
 * bottom track and the current profile.
 */
const powerLevel = { unit: 'dB', value: 0, decimals: 1 };
/**
 * Shared by the GNSS and USBL lever arms, which therefore have the same precision of 0.01 m.
 */
const leverArm = { unit: 'm', value: 0, decimals: 2 };
/**
 * Also determines what `updateCurrentX`, `updateCurrentY` and `updateCurrentZ` start with, because
 * the configuration form takes them from the `initial()` of these rows.
 */
const currentVelocity = { unit: 'm/s', value: 0, decimals: 1 };
/**
 * Used for the mounting offset and the GNSS heading offset, but not for the transceiver's
 * position, which needs nine decimals.
 */
const angle = { unit: 'deg', value: 0, decimals: 1 };
/**
 * Used for AHRS and INS only. The IMU and the magnetometer state their own frequencies of 100 and
 * 75 Hz in their rows.
 */
const outputFrequency = { unit: 'Hz', value: 10, decimals: 0 };
/** A value N means every Nth ping of the bottom track; 0 means none. */
const interleaveRatio = { unit: '#', decimals: 0 };
/**
 * Starts as unknown. The marker 9999 lies far outside the degrees of a real longitude or latitude,
 * so it cannot be mistaken for a position.
 */
const position = { unit: 'deg', value: UNKNOWN_COORDINATE, decimals: 9 };

/** True for narrowband. Since firmware 5 this is a setting of the bottom track, before that of its hardware. */
const btBandwidthEnable: Setting<boolean> = {
  label: 'Narrowband',
  // Has to agree with the initial value of `btBandwidth`: false belongs to 25 percent.
  initial: () => false,
  parameters: [
    {
      path: 'bottomTrack.bandwidth',
      // In crawler mode the command gets 'BROAD' even if the flag is true. The mode is taken from
      // `payload` in its wire form, hence 'CRAWLER' and not the form's 'Crawler'. With any other
      // mode, true gives 'NARROW'.
      toWire: (isNarrow, { payload }) => (isNarrow && payload.mode !== 'CRAWLER' ? 'NARROW' : 'BROAD'),
      // An absent value stays undefined. Comparing it directly would give false and make a missing
      // parameter look like broadband.
      fromWire: (wire) => (wire === undefined ? undefined : wire === 'NARROW'),
    },
    {
      path: 'bottomTrackHardware.enable',
      // The hardware parameter takes the flag as it is, without the exception for crawler mode
      // above.
      toWire: (isNarrow) => isNarrow,
      // `Boolean` accepts 1 and 0 as well as true and false; absence is again kept apart from
      // false.
      fromWire: (wire) => (wire === undefined ? undefined : Boolean(wire)),
    },
  ],
};

/**
 * The same choice as `btBandwidthEnable`, expressed as a number. Code that changes one of them
 * must change the other, which assigning `btBandwidthReadable` does.
 */
const btBandwidth: Setting<number> = {
  label: 'Bandwidth',
  options: [NARROW_BANDWIDTH, BROAD_BANDWIDTH],
  initial: () => BROAD_BANDWIDTH,
  parameters: [
    {
      path: 'bottomTrack.bandwidth',
      // Has no `toWire`, because `btBandwidthEnable` already supplies the word for this parameter.
      // Here the word is only turned into a percentage.
      fromWire(wire) {
        if (wire === undefined) return undefined;
        // 'NARROW' gives 6.25, and every other word that is present gives 25.
        return wire === 'NARROW' ? NARROW_BANDWIDTH : BROAD_BANDWIDTH;
      },
    },
    {
      path: 'bottomTrackHardware.bandwidth',
      // This parameter holds the percentage itself, so 6.25 is sent as 6.25 and needs no word such
      // as 'NARROW'.
      toWire: (percent) => percent,
      // Anything but a number, including an absent value, gives undefined instead of a made-up
      // percentage.
      fromWire: (wire) => (typeof wire === 'number' ? wire : undefined),
    },
  ],
};

/**
 * Written by hand because its options are the numbers of the command themselves, with no texts to
 * translate. They pass unchanged in both directions.
 */
const ahrsMode: Setting<0 | 1 | 2> = {
  label: 'AHRS estimation mode',
  options: [0, 1, 2],
  initial: () => 0,
  parameters: [
    {
      path: 'ahrs.mode',
      toWire: (mode) => mode,
      fromWire: (wire) => (typeof wire === 'number' ? wire : undefined),
    },
  ],
};

/** Whether the navigation settings can be edited. */
const insFormEnable: Setting<boolean> = {
  label: 'Navigation settings',
  // Only reads the mode: 'NAV' gives true, while any other word or an absent value gives false.
  // Sending is left to `instrumentMode`, and a rule in `setting-rules.ts` updates this flag when
  // the user picks another mode.
  initial: () => false,
  parameters: [{ path: 'instrument.mode', fromWire: (wire) => wire === 'NAV' }],
};

/** One row for each setting, in the order of the command's parameters. */
export const configurationSettings = {
  imuDataStream: dataStream('imu.dataStream', 'IMU'),
  imuFrequency: numberSetting(
    'imu.outputFrequency',
    { label: 'IMU data frequency', unit: 'Hz', value: 100, decimals: 0 },
    { toWire: undefined },
  ),

  powerAltimeter: numberSetting('altimeter.powerLevel', {
    label: 'Power level for Altimeter [-20 to 0dB]',
    ...powerLevel,
  }),
  altimeterDataStream: dataStream('altimeter.dataStream', 'Altimeter'),

  powerLevelDVL: numberSetting('bottomTrack.powerLevel', { label: 'Power level', ...powerLevel }),
  powerLevelDVLMax: switchSetting('bottomTrack.powerLevelMode', { label: 'Max', on: 'MAX', off: 'USER' }),
  wtEnable: switchSetting('bottomTrack.includeWaterTrackVelocity', {
    label: 'Measure water track',
    on: 'ON',
    off: 'OFF',
    initial: true,
  }),
  btDataStream: dataStream('bottomTrack.dataStream', 'Bottom track'),
  btMode: choiceSetting('bottomTrack.mode', {
    label: 'Bottom Track mode',
    choices: bottomTrackModes,
    initial: 'Fast acquisition',
  }),
  btBandwidthEnable,
  btBandwidth,
  btMaxVelocity: numberSetting(
    'bottomTrack.maxVelocity',
    { label: 'Velocity range', unit: 'm/s', value: bottomTrackDefaults.maxVelocity, decimals: 2 },
    {
      // If the value is missing or is not a number, the field gets the default velocity. Unlike
      // the bandwidth settings, this row does not pass absence on as undefined.
      fromWire: (wire) => (typeof wire === 'number' ? wire : bottomTrackDefaults.maxVelocity),
    },
  ),
  btWaterTrackFomThreshold: numberSetting(
    'bottomTrack.waterTrackFomThreshold',
    { label: 'Water Track FOM threshold', value: bottomTrackDefaults.waterTrackFomThreshold, decimals: 2 },
    {
      // Falls back to the default in the same way, so the threshold is a number even if the
      // instrument reports none.
      fromWire: (wire) => (typeof wire === 'number' ? wire : bottomTrackDefaults.waterTrackFomThreshold),
    },
  ),

  wtMode: choiceSetting('waterTrack.mode', {
    label: 'Water Track mode',
    choices: { Fixed: 'FIXED', 'Estimated current': 'ESTCUR' },
    initial: 'Fixed',
    otherwise: 'Estimated current',
  }),
  currentX: numberSetting('waterTrack.currentX', { label: 'Initial X current', ...currentVelocity }),
  currentY: numberSetting('waterTrack.currentY', { label: 'Initial Y current', ...currentVelocity }),
  currentZ: numberSetting('waterTrack.currentZ', { label: 'Initial Z current', ...currentVelocity }),

  magnetometerDataStream: dataStream('magnetometer.dataStream', 'Magnetometer'),
  magnetometerSampleFrequency: numberSetting('magnetometer.sampleFrequency', {
    label: 'Magnetometer data frequency',
    unit: 'Hz',
    value: 75,
    decimals: 0,
  }),
  method: choiceSetting('magnetometer.method', {
    label: 'Magnetic declination estimation',
    choices: { Auto: 'AUTO', Off: 'OFF', 'Magnetic map': 'WMM' },
    initial: 'Auto',
    otherwise: 'Magnetic map',
  }),

  ahrsDataStream: dataStream('ahrs.dataStream', 'AHRS'),
  ahrsMode,
  frequencyAhrs: numberSetting('ahrs.outputFrequency', { label: 'AHRS data frequency', ...outputFrequency }),
  ahrsType: choiceSetting('ahrs.type', {
    label: 'AHRS type',
    choices: { Normal: 'NORMAL', 'Dead reckoning': 'DR' },
    initial: 'Normal',
    otherwise: 'Dead reckoning',
  }),

  insDataStream: dataStream('nav.dataStream', 'INS'),
  frequencyIns: numberSetting('nav.outputFrequency', { label: 'INS data frequency', ...outputFrequency }),
  useWtInIns: switchSetting(
    'nav.useWaterTrack',
    { label: 'Use water track in estimation', on: 'ON', off: 'OFF' },
    { fromWire: (wire) => wire !== 'OFF' },
  ),

  alignmentOffsetXY: numberSetting('instrument.alignmentOffsetXY', { label: 'Mounting offset', ...angle }),
  instrumentMode: choiceSetting('instrument.mode', {
    label: 'Instrument mode',
    choices: { Sensors: 'SENSORS', Navigation: 'NAV' },
    initial: 'Sensors',
    otherwise: 'Sensors',
  }),
  insFormEnable,
  led: switchSetting('instrument.led', { label: 'Enable LED', on: 'ON', off: 'OFF' }),

  gnssLeverArmX: numberSetting('gnss.leverArmX', { label: 'GNSS lever arm X', ...leverArm }),
  gnssLeverArmY: numberSetting('gnss.leverArmY', { label: 'GNSS lever arm Y', ...leverArm }),
  gnssLeverArmZ: numberSetting('gnss.leverArmZ', { label: 'GNSS lever arm Z', ...leverArm }),
  gnssHeadingOffset: numberSetting('gnss.alignmentHeadingOffset', { label: 'GNSS heading offset', ...angle }),

  usblLeverArmX: numberSetting('usbl.leverArmX', { label: 'USBL lever arm X', ...leverArm }),
  usblLeverArmY: numberSetting('usbl.leverArmY', { label: 'USBL lever arm Y', ...leverArm }),
  usblLeverArmZ: numberSetting('usbl.leverArmZ', { label: 'USBL lever arm Z', ...leverArm }),
  usblLongitude: numberSetting('usbl.longitude', { label: 'Transceiver longitude', ...position }),
  usblLatitude: numberSetting('usbl.latitude', { label: 'Transceiver latitude', ...position }),

  rangeCp: numberSetting('currentProfile.range', {
    label: 'Current profile range',
    unit: 'm',
    value: 30,
    decimals: 1,
  }),
  cellSize: numberSetting('currentProfile.cellSize', {
    label: 'Cell size',
    unit: 'm',
    value: 0.5,
    decimals: 1,
  }),
  blankingDistance: numberSetting('currentProfile.blankingDistance', {
    label: 'Blanking distance',
    unit: 'm',
    value: 0.5,
    decimals: 1,
  }),
  cpDataStream: dataStream('currentProfile.dataStream', 'Current profile'),
  coordinateSystem: choiceSetting('currentProfile.coordinateSystem', {
    label: 'Coordinate system',
    choices: { Beam: 'BEAM', Vehicle: 'VEHICLE' },
    initial: 'Beam',
    otherwise: 'Vehicle',
  }),
  powerLevelCp: numberSetting('currentProfile.powerLevel', { label: 'Power level', ...powerLevel }),

  adcpDataStream: dataStream('adcp.dataStream', 'ADCP'),
  adcpCoordinateSystem: choiceSetting('adcp.coordinateSystem', {
    label: 'Coordinate system',
    choices: { Beam: 'BEAM', Vehicle: 'VEHICLE', ENU: 'ENU', NED: 'NED' },
    initial: 'Beam',
  }),
  adcpMode: choiceSetting('adcp.mode', {
    label: 'ADCP mode',
    choices: { 'Absolute velocity': 0, 'INS velocity': 1 },
    initial: 'INS velocity',
    otherwise: 'INS velocity',
  }),
  adcpMappingBinsEnable: switchSetting(
    'adcp.mapBins',
    { label: 'Enable ADCP mapping bins', on: 1, off: 0 },
    { fromWire: (wire) => (wire === undefined ? undefined : wire !== 0) },
  ),

  // Reported as true or false, sent as 1 or 0.
  fastPressureEnable: switchSetting(
    'fastPressure.enable',
    { label: 'Enable fast pressure data', on: 1, off: 0 },
    { fromWire: Boolean },
  ),
  fastPressureSamplingRate: choiceSetting('fastPressure.samplingRate', {
    label: 'Fast pressure sampling rate',
    choices: { '10 Hz': 10, '15 Hz': 15, '30 Hz': 30 },
    initial: '10 Hz',
    otherwise: '30 Hz',
  }),
  fastPressureDataStream: dataStream('fastPressure.dataStream', 'Fast pressure'),

  altimeterInterval: numberSetting('trigger.altimeterInterval', {
    label: 'Altimeter interleave ratio',
    ...interleaveRatio,
    value: 4,
  }),
  currentProfileInterval: numberSetting('trigger.currentProfileInterval', {
    label: 'Current Profile interleave ratio',
    ...interleaveRatio,
    value: 0,
  }),
  internalFrequency: numberSetting('trigger.internalFrequency', {
    label: 'Internal trigger frequency',
    unit: 'Hz',
    value: 2,
    decimals: 1,
  }),
  triggerSource: choiceSetting('trigger.triggerSrc', {
    label: 'Trigger source',
    choices: {
      Internal: 'INTERNAL',
      'External rising edge': 'EXTRISE',
      'External falling edge': 'EXTFALL',
      'External edges': 'EXTEDGES',
      'On TRIG command': 'COMMAND',
    },
    initial: 'Internal',
  }),
};
