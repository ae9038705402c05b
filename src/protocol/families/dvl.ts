/*
 * Defines which commands a DVL accepts and wraps them in the descriptor from which createProtocol
 * builds the callable functions. The table has two sources: entries taken unchanged from the
 * profiler catalog, and entries written here because the DVL has its own parameters or keywords.
 * Four entries, such as saveSettings, mix both by keeping the catalog's sub-commands and replacing
 * the parameters. The value lists at the top are shared between parameters and decide which
 * numbers are accepted. The order of parameters matters, since the values of a reply are matched
 * to them by position.
 */
import { atLeast, getCommand, limitsCommand, numberRange, setCommand, subCommand } from '../table-rows';
import type { CommandTable, InstrumentDescriptor } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import { pickEntries } from './pick-entries';
import { clockTime, powerLevel } from './parameters';

/** The additional outputs. 0 turns an output off. */
const bottomTrackFormats = [0, 21, 150, 154, 156, 350, 351, 354, 355, 356, 357, 358, 359] as const;
/**
 * Apart from the leading 0, these are the same numbers as the values of waterTrackDataFormat in
 * bottomTrackSettings, which are written out there a second time, so a new format has to be
 * entered in both places. The bottom track list above does not match its counterpart in the same
 * way: the main dataFormat also accepts 155, while an additional output refuses it. Setting
 * bottomTrackDataA to 155 therefore throws, although 155 is valid as the dataFormat of
 * bottomTrackSettings.
 */
const waterTrackFormats = [0, 22, 150, 154, 156, 404, 405, 406, 407, 408, 409] as const;
/**
 * Matches the dataFormat values of currentProfileSettings with 0 added, because only an additional
 * output can be turned off through its format. The `as const` makes each number part of the type,
 * so the compiler refuses a number outside the list before the check at run time does. Without it
 * the type would be number[], and any number would compile. The outputs A, B and RS all use this
 * one list, so a change here applies to the three of them together.
 */
const currentProfileFormats = [0, 3, 6, 100, 101, 102, 103, 104, 150] as const;
/**
 * Here the additional outputs and the main command have no format in common: altimeterSettings
 * accepts only 8, whereas these outputs accept 30, 200, 201 and 202, or 0 for none. A value read
 * from getAltimeter can therefore not be passed on to altimeterDataA. The lists must stay
 * separate, and adding 8 here would let callers request it for every one of the three outputs, A,
 * B and RS, at once.
 */
const altimeterFormats = [0, 30, 200, 201, 202] as const;
/** Interval in pings. 0 means never. */
const pingIntervals = [0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20] as const;

/**
 * Entries equal to those of the catalog must be the catalog's own objects, as with getError and
 * getAll; a test fails on an equal copy. Entries that differ are written out, and a later key
 * would replace a picked one of the same name. The milliseconds of clockMs follow the parts of
 * clockTime because replies are read by position. The same argument can have two names: CP is
 * currentProfilingMode in reloadDefault but currentProfiling in saveSettings. Parameters of type
 * 'void' send their keyword alone, so choosing bottomTrack and dvl gives SAVE,BT,DVL. Intervals in
 * pings skip 1, so a profileInterval of 1 is refused.
 */
export const dvlCommands = freezeTable({
  ...pickEntries(catalog, [
    'addDataLine',
    'addLogEntry',
    'beamConfiguration',
    'beamImpedance',
    'boardConfig',
    'measurementMode',
    'compassCalibration',
    'temperatureCalibration',
    'echoCalibration',
    'acceleRotMatrix',
    'clearAcceleRotMatrix',
    'tiltCalibration',
    'accelerometerCalibration',
    'pressureCalibration',
    'pressureCalibCoeffs',
    'storeCalibrationData',
    'clearLog',
    'inquireState',
    'eraseFiles',
    'eeMode',
    'writeFirmwareMode',
    'getVoltsAndCurrents',
    'getHardware',
    'readHeadFile',
    'readId',
    'invalidateFirmware',
    'ledBlink',
    'loadLog',
    'powerDown',
    'printLog',
    'precisionTimeProtocol',
    'getRecorderState',
    'saveLog',
    'commandMode',
    'retrievalMode',
    'instrumentMainSettings',
    'seasonalSampling',
    'sdToEthernetMode',
    'startSensorContinuous',
    'clockSettings',
    'clockAsString',
    'bottomTrackHardware',
    'powerHardware',
    'secMisc',
    'spectrumSettings',
    'spectrumSecondaryPlan',
    'triggerSettings',
    'triggerSettingsSecondary',
    'timeSlotTable',
    'customSWParameters',
    'writeTagOutput',
    'receiveModeOn',
    'formatRecorder',
    'validateFirmware',
    'startCompassContinuous',
    'readAbsolutePressure',
  ]),
  clockMs: {
    subCommands: [getCommand('getClockInMs', 'GETCLOCKMS')],
    parameters: [
      ...clockTime,
      {
        apiName: 'milliSeconds',
        argument: 'MSEC',
        type: 'number',
        required: true,
        limit: numberRange(0, 999),
      },
    ],
  },
  clockMsString: {
    subCommands: [subCommand('getClockInMsAsString', 'GETCLOCKSTRMS', 'READ', 'multipleValuesOK')],
    parameters: [{ apiName: 'time', argument: 'TIME', type: 'string', required: true }],
  },
  getError: catalog.getError,
  errorNumber: {
    subCommands: [subCommand('getErrorNumber', 'GETERRORNUM', 'GETSPECIFIED', 'numberOK')],
    parameters: [],
  },
  errorString: {
    subCommands: [subCommand('getErrorString', 'GETERRORSTR', 'GETSPECIFIED', 'stringOK')],
    parameters: [],
  },
  instrumentUserSettings: {
    subCommands: catalog.instrumentUserSettings.subCommands,
    parameters: [
      { apiName: 'pressureOffset', argument: 'POFF', type: 'number', limit: numberRange(0, 11) },
      { apiName: 'alignmentOffset', argument: 'ROTXY', type: 'number', limit: numberRange(-180, 180) },
      { apiName: 'ma11', argument: 'MA11', type: 'number' },
      { apiName: 'ma12', argument: 'MA12', type: 'number' },
      { apiName: 'ma13', argument: 'MA13', type: 'number' },
      { apiName: 'ma21', argument: 'MA21', type: 'number' },
      { apiName: 'ma22', argument: 'MA22', type: 'number' },
      { apiName: 'ma23', argument: 'MA23', type: 'number' },
      { apiName: 'ma31', argument: 'MA31', type: 'number' },
      { apiName: 'ma32', argument: 'MA32', type: 'number' },
      { apiName: 'ma33', argument: 'MA33', type: 'number' },
    ],
  },
  dvlMainSettings: {
    subCommands: [
      setCommand('setDvl', 'SETDVL'),
      getCommand('getDvl', 'GETDVL'),
      limitsCommand('getDvlLimits', 'GETDVLLIM'),
    ],
    parameters: [
      { apiName: 'profileInterval', argument: 'CP', type: 'values', values: pingIntervals },
      {
        apiName: 'triggerType',
        argument: 'TRIG',
        type: 'values',
        values: ['INTSR', 'TTLEDGES', 'TTLRISE', 'TTLFALL', 'RS485EDGES', 'RS485RISE', 'RS485FALL', 'SERIAL'],
      },
      { apiName: 'internalSamplingRate', argument: 'SR', type: 'number', limit: numberRange(0, 8) },
      { apiName: 'fileName', argument: 'FN', type: 'string' },
      { apiName: 'soundVelocity', argument: 'SV', type: 'number', limit: numberRange(1400, 1600) },
      { apiName: 'salinity', argument: 'SA', type: 'number', limit: numberRange(0, 50) },
      { apiName: 'altimeterPing', argument: 'ALTI', type: 'values', values: pingIntervals },
      { apiName: 'fastTrigger', argument: 'FASTTRIG', type: 'boolean' },
      {
        apiName: 'mode',
        argument: 'MODE',
        type: 'values',
        values: ['NORMAL', 'CRAWLER', 'AUTO', 'FAST_ACQ'],
      },
    ],
  },
  fastPressureSettings: {
    subCommands: [
      setCommand('setFastPressure', 'SETFASTPRESSURE'),
      getCommand('getFastPressure', 'GETFASTPRESSURE'),
      limitsCommand('getFastPressureLimits', 'GETFASTPRESSURELIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'samplingRate', argument: 'SR', type: 'values', values: [10, 15, 30] },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [41, 203] },
    ],
  },
  currentProfileSettings: {
    subCommands: [
      setCommand('setCurrentProfile', 'SETCURPROF'),
      getCommand('getCurrentProfile', 'GETCURPROF'),
      limitsCommand('getCurrentProfileLimits', 'GETCURPROFLIM'),
    ],
    parameters: [
      { apiName: 'numberOfCells', argument: 'NC', type: 'number', limit: numberRange(1, 200) },
      { apiName: 'cellSize', argument: 'CS', type: 'number', limit: numberRange(0.5, 4) },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: numberRange(0.5, 68) },
      { apiName: 'coordinateSystem', argument: 'CY', type: 'values', values: ['BEAM', 'XYZ'] },
      powerLevel,
      { apiName: 'velocityPrecision', argument: 'VP', type: 'number', limit: atLeast(0) },
      { apiName: 'velocityRange', argument: 'VR', type: 'number', limit: numberRange(1, 5) },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [3, 6, 100, 101, 102, 103, 104, 150] },
      { apiName: 'numBeams', argument: 'NB', type: 'number', limit: atLeast(0) },
      { apiName: 'channelBeamSel', argument: 'CH', type: 'number' },
    ],
  },
  additionalOnlineDataFormats: {
    subCommands: [
      setCommand('setAdditionalOnlineDataFormats', 'SETAODF'),
      getCommand('getAdditionalOnlineDataFormats', 'GETAODF'),
      limitsCommand('getAdditionalOnlineDataFormatsLimits', 'GETAODFLIM'),
    ],
    parameters: [
      { apiName: 'bottomTrackDataA', argument: 'DFBTA', type: 'values', values: bottomTrackFormats },
      { apiName: 'waterTrackDataA', argument: 'DFWTA', type: 'values', values: waterTrackFormats },
      { apiName: 'currentProfileA', argument: 'DFCPA', type: 'values', values: currentProfileFormats },
      { apiName: 'altimeterDataA', argument: 'DFALTIA', type: 'values', values: altimeterFormats },
      { apiName: 'bottomTrackDataB', argument: 'DFBTB', type: 'values', values: bottomTrackFormats },
      { apiName: 'waterTrackDataB', argument: 'DFWTB', type: 'values', values: waterTrackFormats },
      { apiName: 'currentProfileB', argument: 'DFCPB', type: 'values', values: currentProfileFormats },
      { apiName: 'altimeterDataB', argument: 'DFALTIB', type: 'values', values: altimeterFormats },
      { apiName: 'bottomTrackDataRS', argument: 'DFBTRS', type: 'values', values: bottomTrackFormats },
      { apiName: 'waterTrackDataRS', argument: 'DFWTRS', type: 'values', values: waterTrackFormats },
      { apiName: 'currentProfileRS', argument: 'DFCPRS', type: 'values', values: currentProfileFormats },
      { apiName: 'altimeterDataRS', argument: 'DFALTIRS', type: 'values', values: altimeterFormats },
    ],
  },
  reloadDefault: {
    subCommands: catalog.reloadDefault.subCommands,
    parameters: [
      { apiName: 'allConfiguration', argument: 'CONFIG', type: 'void' },
      { apiName: 'currentProfilingMode', argument: 'CP', type: 'void' },
      { apiName: 'instrument', argument: 'INST', type: 'void' },
      { apiName: 'bottomTrack', argument: 'BT', type: 'void' },
      { apiName: 'userCalibration', argument: 'USER', type: 'void' },
      { apiName: 'dvl', argument: 'DVL', type: 'void' },
    ],
  },
  altimeterSettings: {
    subCommands: [
      setCommand('setAltimeter', 'SETALTI'),
      getCommand('getAltimeter', 'GETALTI'),
      limitsCommand('getAltimeterLimits', 'GETALTILIM'),
    ],
    parameters: [
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: numberRange(0.5, 5) },
      { apiName: 'range', argument: 'RANGE', type: 'number', limit: numberRange(1, 175) },
      powerLevel,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [8] },
    ],
  },
  bottomTrackSettings: {
    subCommands: catalog.bottomTrackSettings.subCommands,
    parameters: [
      { apiName: 'maxDepth', argument: 'RANGE', type: 'number' },
      { apiName: 'maxVelocity', argument: 'VR', type: 'number', limit: atLeast(0) },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'selectedBeams', argument: 'CH', type: 'number' },
      {
        apiName: 'dataFormat',
        argument: 'DF',
        type: 'values',
        values: [21, 150, 154, 155, 156, 350, 351, 354, 355, 356, 357, 358, 359],
      },
      powerLevel,
      { apiName: 'includeWaterTrackVelocity', argument: 'WT', type: 'values', values: ['ON', 'OFF'] },
      {
        apiName: 'waterTrackDataFormat',
        argument: 'WTDF',
        type: 'values',
        values: [22, 150, 154, 156, 404, 405, 406, 407, 408, 409],
      },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'powerLevelMode', argument: 'PLMODE', type: 'values', values: ['MAX', 'USER'] },
    ],
  },
  saveSettings: {
    subCommands: catalog.saveSettings.subCommands,
    parameters: [
      { apiName: 'allConfiguration', argument: 'CONFIG', type: 'void' },
      { apiName: 'currentProfiling', argument: 'CP', type: 'void' },
      { apiName: 'instrument', argument: 'INST', type: 'void' },
      { apiName: 'userCalibration', argument: 'USER', type: 'void' },
      { apiName: 'bottomTrack', argument: 'BT', type: 'void' },
      { apiName: 'dvl', argument: 'DVL', type: 'void' },
    ],
  },
  startMeasurements: { subCommands: [setCommand('start', 'START')], parameters: [] },
  readConfiguration: catalog.readConfiguration,
  getAll: catalog.getAll,
} as const satisfies CommandTable);

/**
 * The type argument keeps the exact names and value lists of dvlCommands, so a protocol made from
 * this descriptor checks its callers at compile time; annotated as a plain InstrumentDescriptor,
 * it would lose them. Despite its name, functions holds the table and nothing callable.
 * createProtocol turns each sub-command into a function named by its apiName, so the entry
 * dvlMainSettings yields setDvl, getDvl and getDvlLimits, and there is no function called
 * dvlMainSettings.
 */
export const dvlInstrumentDescriptor: InstrumentDescriptor<typeof dvlCommands> = {
  instrumentPlatform: 'qv3hs',
  family: 'dvl',
  variant: 'generic',
  functions: dvlCommands,
};
