/** Parameters and limits that several commands or families have in common. */
import { atLeast, numberRange } from '../table-rows';
import type { ParameterLimit } from '../types';

/**
 * A placeholder, because the real code of these instruments is not known here. It has the right form for building and
 * testing commands, but an instrument will refuse it. The Talvane requires no code.
 */
const confirmationCode = 1234;

const lettersAndDigits = [
  { min: 'a', max: 'z' },
  { min: 'A', max: 'Z' },
  { min: '0', max: '9' },
];

export const fileNameLimit: ParameterLimit = {
  isCharLimit: true,
  length: 30,
  ranges: lettersAndDigits,
  values: ['_', '.'],
};

export const base64Limit: ParameterLimit = {
  isCharLimit: true,
  length: 200,
  ranges: lettersAndDigits,
  values: ['=', '+', '/'],
};

/** Any characters, with a maximum length. */
export const maxTextLength = (length: number): ParameterLimit => ({ isCharLimit: true, length });

export const dataFormat = {
  apiName: 'dataFormat',
  argument: 'DF',
  type: 'values',
  values: [
    2, 3, 4, 5, 7, 20, 1, 100, 101, 102, 103, 104, 150, 200, 201, 300, 301, 302, 303, 304, 305, 500, 501, 502,
    40, 41,
  ],
} as const;

export const coordinateSystem = {
  apiName: 'coordinateSystem',
  argument: 'CY',
  type: 'values',
  values: ['BEAM', 'XYZ', 'ENU'],
} as const;

/** In dB; -100 turns the transmitter off. */
export const powerLevel = {
  apiName: 'powerLevel',
  argument: 'PL',
  type: 'number',
  limit: numberRange(-20, 0, -100),
} as const;

/** Required by commands that cannot be undone. */
export const confirmation = {
  apiName: 'code',
  argument: 'CODE',
  type: 'static',
  values: [confirmationCode],
} as const;

export const logName = {
  apiName: 'name',
  argument: 'NAME',
  type: 'values',
  required: true,
  values: ['DEPLOYMENT', 'INST4321', 'SYS'],
} as const;

export const clockTime = [
  { apiName: 'year', argument: 'YEAR', type: 'number', required: true, limit: numberRange(0, 9999) },
  { apiName: 'month', argument: 'MONTH', type: 'number', required: true, limit: numberRange(1, 12) },
  { apiName: 'day', argument: 'DAY', type: 'number', required: true, limit: numberRange(1, 31) },
  { apiName: 'hour', argument: 'HOUR', type: 'number', required: true, limit: numberRange(0, 23) },
  { apiName: 'minute', argument: 'MINUTE', type: 'number', required: true, limit: numberRange(0, 59) },
  { apiName: 'second', argument: 'SECOND', type: 'number', required: true, limit: numberRange(0, 59) },
] as const;

export const rotationMatrix = [
  { apiName: 'm11', argument: 'M11', type: 'number' },
  { apiName: 'm12', argument: 'M12', type: 'number' },
  { apiName: 'm13', argument: 'M13', type: 'number' },
  { apiName: 'm21', argument: 'M21', type: 'number' },
  { apiName: 'm22', argument: 'M22', type: 'number' },
  { apiName: 'm23', argument: 'M23', type: 'number' },
  { apiName: 'm31', argument: 'M31', type: 'number' },
  { apiName: 'm32', argument: 'M32', type: 'number' },
  { apiName: 'm33', argument: 'M33', type: 'number' },
] as const;

/** The size of the matrix, then its elements row by row. */
export const transferMatrix = [
  { apiName: 'rows', argument: 'ROWS', type: 'number' },
  { apiName: 'cols', argument: 'COLS', type: 'number' },
  { apiName: 'm11', argument: 'M11', type: 'number' },
  { apiName: 'm12', argument: 'M12', type: 'number' },
  { apiName: 'm13', argument: 'M13', type: 'number' },
  { apiName: 'm14', argument: 'M14', type: 'number' },
  { apiName: 'm21', argument: 'M21', type: 'number' },
  { apiName: 'm22', argument: 'M22', type: 'number' },
  { apiName: 'm23', argument: 'M23', type: 'number' },
  { apiName: 'm24', argument: 'M24', type: 'number' },
  { apiName: 'm31', argument: 'M31', type: 'number' },
  { apiName: 'm32', argument: 'M32', type: 'number' },
  { apiName: 'm33', argument: 'M33', type: 'number' },
  { apiName: 'm34', argument: 'M34', type: 'number' },
  { apiName: 'm41', argument: 'M41', type: 'number' },
  { apiName: 'm42', argument: 'M42', type: 'number' },
  { apiName: 'm43', argument: 'M43', type: 'number' },
  { apiName: 'm44', argument: 'M44', type: 'number' },
] as const;

export const triggerParameters = [
  { apiName: 'enableTrigger', argument: 'EN', type: 'boolean' },
  {
    apiName: 'triggerType',
    argument: 'TRIG',
    type: 'values',
    values: ['TTLEDGES', 'TTLRISE', 'TTLFALL', 'RS485EDGES', 'RS485RISE', 'RS485FALL', 'COMMAND'],
  },
  { apiName: 'enableOutput', argument: 'TRIGOUTPUT', type: 'boolean' },
] as const;

export const averagePings = [
  { apiName: 'averageInterval', argument: 'AI', type: 'number' },
  { apiName: 'velocityPrecision', argument: 'VP', type: 'number', limit: atLeast(0) },
  { apiName: 'velocityRange', argument: 'VR', type: 'number', limit: atLeast(0) },
  { apiName: 'numPings', argument: 'NPING', type: 'number', limit: atLeast(0) },
  { apiName: 'numBeams', argument: 'NB', type: 'number', limit: atLeast(0) },
  { apiName: 'channelBeamSel', argument: 'CH', type: 'number' },
  { apiName: 'multiplexorSelection', argument: 'MUX', type: 'values', values: [0, 1] },
] as const;

export const averageTracking = [
  { apiName: 'altimeter', argument: 'ALTI', type: 'boolean' },
  { apiName: 'bottomTrack', argument: 'BT', type: 'boolean' },
  { apiName: 'iceTrack', argument: 'ICE', type: 'boolean' },
  { apiName: 'altimeterStart', argument: 'ALTISTART', type: 'number' },
  { apiName: 'altimeterEnd', argument: 'ALTIEND', type: 'number' },
  { apiName: 'rawAltimeterRecording', argument: 'RAWALTI', type: 'number' },
] as const;

/** All parameters except the cells and the data format. */
export const burstParameters = [
  coordinateSystem,
  powerLevel,
  { apiName: 'samplingRate', argument: 'SR', type: 'number', limit: atLeast(0) },
  { apiName: 'numSamples', argument: 'NS', type: 'number', limit: atLeast(0) },
  { apiName: 'velocityPrecision', argument: 'VP', type: 'number', limit: atLeast(0) },
  { apiName: 'velocityRange', argument: 'VR', type: 'number', limit: atLeast(0) },
  { apiName: 'velocityRange5', argument: 'VR5', type: 'number', limit: atLeast(0) },
  { apiName: 'numPings', argument: 'NPING', type: 'number', limit: atLeast(0) },
  { apiName: 'channelBeamSel', argument: 'CH', type: 'number' },
  { apiName: 'altimeter', argument: 'ALTI', type: 'boolean' },
  { apiName: 'bottomTrack', argument: 'BT', type: 'boolean' },
  { apiName: 'disableVelocity', argument: 'DISV', type: 'boolean' },
  { apiName: 'echosounder', argument: 'ECHO', type: 'boolean' },
  { apiName: 'rawAltimeterRecording', argument: 'RAWALTI', type: 'number' },
  { apiName: 'altimeterStart', argument: 'ALTISTART', type: 'number' },
  { apiName: 'altimeterEnd', argument: 'ALTIEND', type: 'number' },
  { apiName: 'highResolution', argument: 'HR', type: 'boolean' },
  { apiName: 'highResolution5', argument: 'HR5', type: 'boolean' },
] as const;

/** Three groups of seven; only the first has a fixed number of bins. */
export const echosounderFrequencies = [
  { apiName: 'frequency1', argument: 'FREQ1', type: 'number' },
  { apiName: 'binsInFreq1', argument: 'NBINF1', type: 'static', values: [1] },
  { apiName: 'transmissionLenFreq1', argument: 'XMIT1', type: 'number' },
  { ...powerLevel, apiName: 'powerLevel1', argument: 'PL1' },
  { apiName: 'pulseCompressionFreq1', argument: 'PULSECOMP1', type: 'boolean' },
  { apiName: 'channelFreq1', argument: 'CH1', type: 'number' },
  { apiName: 'rawRecordingIntervalFreq1', argument: 'RAW1', type: 'number' },
  { apiName: 'frequency2', argument: 'FREQ2', type: 'number' },
  { apiName: 'binsInFreq2', argument: 'NBINF2', type: 'number' },
  { apiName: 'transmissionLenFreq2', argument: 'XMIT2', type: 'number' },
  { ...powerLevel, apiName: 'powerLevel2', argument: 'PL2' },
  { apiName: 'pulseCompressionFreq2', argument: 'PULSECOMP2', type: 'boolean' },
  { apiName: 'channelFreq2', argument: 'CH2', type: 'number' },
  { apiName: 'rawRecordingIntervalFreq2', argument: 'RAW2', type: 'number' },
  { apiName: 'frequency3', argument: 'FREQ3', type: 'number' },
  { apiName: 'binsInFreq3', argument: 'NBINF3', type: 'number' },
  { apiName: 'transmissionLenFreq3', argument: 'XMIT3', type: 'number' },
  { ...powerLevel, apiName: 'powerLevel3', argument: 'PL3' },
  { apiName: 'pulseCompressionFreq3', argument: 'PULSECOMP3', type: 'boolean' },
  { apiName: 'channelFreq3', argument: 'CH3', type: 'number' },
  { apiName: 'rawRecordingIntervalFreq3', argument: 'RAW3', type: 'number' },
] as const;

/** `useBeams` has a digit for each beam: 134 stands for the beams 1, 3 and 4. */
export const spectrumSampling = [
  { apiName: 'decimateRawData', argument: 'DEC', type: 'boolean' },
  { apiName: 'numberOfFrequencyBins', argument: 'NFFT', type: 'values', values: [256, 512, 1024, 2048] },
  { apiName: 'numberOfBeams', argument: 'NB', type: 'number', limit: numberRange(0, 4) },
  { apiName: 'useBeamWhenFull', argument: 'CHFULL', type: 'number', limit: numberRange(0, 4) },
  { apiName: 'useBeams', argument: 'CH', type: 'number', limit: numberRange(0, 1234) },
] as const;

export const spectrumParameters = [
  { apiName: 'enable', argument: 'EN', type: 'boolean' },
  { apiName: 'bandwidth', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD', 'ULTRA', 'FULL'] },
  ...spectrumSampling,
] as const;

export const waveFrequencies = [
  { apiName: 'bandSeparationFrequency', argument: 'BANDSEPFREQ', type: 'number' },
  { apiName: 'frequencyStart', argument: 'FREQSTART', type: 'number' },
  { apiName: 'frequencyStep', argument: 'FREQSTEP', type: 'number' },
  { apiName: 'frequencyEnd', argument: 'FREQEND', type: 'number' },
] as const;

export const waveProcessingParameters = [
  { apiName: 'enableWaveProcessing', argument: 'EN', type: 'boolean' },
  { apiName: 'mountingHeight', argument: 'MOUNTHEIGHT', type: 'number' },
  { apiName: 'method', argument: 'MODE', type: 'values', values: ['MLMST', 'SUV'] },
  ...waveFrequencies,
] as const;

export const waveTelemetryParameters = [
  { apiName: 'enableWaveTelemetry', argument: 'EN', type: 'boolean' },
  { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [500, 501, 502] },
  { apiName: 'enableParameterEstimates', argument: 'TWAP', type: 'boolean' },
  { apiName: 'enableEnergyDensitySpectrum', argument: 'TEDS', type: 'boolean' },
  { apiName: 'enableWaveBandEstimates', argument: 'TWBS', type: 'boolean' },
  { apiName: 'enableFourierSpectrum', argument: 'TFS', type: 'boolean' },
  { apiName: 'enableSerialOutput', argument: 'SO', type: 'boolean' },
  { apiName: 'enableFileOutput', argument: 'FO', type: 'boolean' },
  { apiName: 'enableTransmitWaveDirection', argument: 'TWDR', type: 'boolean' },
] as const;

/** The serial protocol is a text, not a number. */
export const interfaceParameters = [
  {
    apiName: 'baudRate',
    argument: 'BR',
    type: 'values',
    values: [300, 600, 1200, 2400, 4800, 9600, 19200, 38400, 57600, 115200, 230400, 460800, 625000, 1250000],
  },
  { apiName: 'serialProtocol', argument: 'RS', type: 'values', values: ['232', '422'] },
  { apiName: 'led', argument: 'LED', type: 'values', values: ['OFF', 'ON', 'ON24H'] },
] as const;

export const orientations = [
  'AUTOXUPDOWN',
  'AUTOYUPDOWN',
  'AUTOZUPDOWN',
  'ZUP',
  'ZDOWN',
  'XUP',
  'XDOWN',
  'YUP',
  'YDOWN',
] as const;

export const modeTimeouts = [
  { apiName: 'commandTimeout', argument: 'CMTOUT', type: 'number', limit: atLeast(0) },
  { apiName: 'dataRetrievalTimeout', argument: 'DMTOUT', type: 'number', limit: atLeast(0) },
  { apiName: 'confirmationTimeout', argument: 'CFMTOUT', type: 'number', limit: atLeast(0) },
] as const;

export const echoCalibrationCurve = [
  { apiName: 'enable', argument: 'EN', type: 'boolean' },
  { apiName: 'p0', argument: 'P0', type: 'number' },
  { apiName: 'p1', argument: 'P1', type: 'number' },
  { apiName: 'p2', argument: 'P2', type: 'number' },
  { apiName: 'p3', argument: 'P3', type: 'number' },
  { apiName: 'p4', argument: 'P4', type: 'number' },
  { apiName: 'p5', argument: 'P5', type: 'number' },
] as const;

export const transferredPart = [
  { apiName: 'startAddress', argument: 'SA', type: 'number', required: true },
  { apiName: 'readLength', argument: 'LEN', type: 'number', required: true },
  { apiName: 'useCyclicRedundancyCheck', argument: 'CRC', type: 'boolean' },
  { apiName: 'useChecksum', argument: 'CKS', type: 'boolean' },
] as const;
