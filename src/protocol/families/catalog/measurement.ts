import { atLeast, getCommand, limitsCommand, numberRange, setCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import {
  averagePings,
  averageTracking,
  burstParameters,
  coordinateSystem,
  dataFormat,
  echosounderFrequencies,
  powerLevel,
  spectrumParameters,
  triggerParameters,
  waveProcessingParameters,
} from '../parameters';

/** Settings for what, how and when to measure. */
export const measurement = {
  averageModeSettings: {
    subCommands: [
      setCommand('setAvg', 'SETAVG'),
      getCommand('getAvg', 'GETAVG'),
      limitsCommand('getAvgLimits', 'GETAVGLIM'),
    ],
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      dataFormat,
      coordinateSystem,
      powerLevel,
      ...averagePings,
      { apiName: 'bandwidthSelection', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD'] },
      ...averageTracking,
    ],
  },
  burstSettings: {
    subCommands: [
      setCommand('setBurst', 'SETBURST'),
      getCommand('getBurst', 'GETBURST'),
      limitsCommand('getBurstLimits', 'GETBURSTLIM'),
    ],
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'numBeams', argument: 'NB', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      dataFormat,
      ...burstParameters,
    ],
  },
  burstHR: {
    subCommands: [
      setCommand('setBurstHR', 'SETBURSTHR'),
      getCommand('getBurstHR', 'GETBURSTHR'),
      limitsCommand('getBurstHRLimits', 'GETBURSTHRLIM'),
    ],
    parameters: [
      { apiName: 'processingOption', argument: 'PROC', type: 'values', values: [0, 1] },
      { apiName: 'pulseLag', argument: 'LAG', type: 'number' },
      { apiName: 'pulseLagBeam5', argument: 'LAG5', type: 'number' },
      { apiName: 'sideCorrelators', argument: 'SCORR', type: 'number' },
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      powerLevel,
    ],
  },
  bottomTrackSettings: {
    subCommands: [
      setCommand('setBottomTrack', 'SETBT'),
      getCommand('getBottomTrack', 'GETBT'),
      limitsCommand('getBottomTrackLimits', 'GETBTLIM'),
    ],
    parameters: [
      { apiName: 'maxDepth', argument: 'RANGE', type: 'number' },
      { apiName: 'maxVelocity', argument: 'VR', type: 'number', limit: atLeast(0) },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'selectedBeams', argument: 'CH', type: 'number' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [20] },
      powerLevel,
    ],
  },
  bottomTrackHardware: {
    subCommands: [
      setCommand('setBottomTrackHardware', 'SETBTHW'),
      getCommand('getBottomTrackHardware', 'GETBTHW'),
      limitsCommand('getBottomTrackHardwareLimits', 'GETBTHWLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'rangeStart', argument: 'RS', type: 'number' },
      { apiName: 'rangeEnd', argument: 'RE', type: 'number' },
      { apiName: 'thresholdLow', argument: 'TL', type: 'number' },
      { apiName: 'thresholdHigh', argument: 'TH', type: 'number' },
      { apiName: 'initialTransmitPulseLength', argument: 'TX', type: 'number', limit: numberRange(0, 15) },
      { apiName: 'velocityRange', argument: 'VR', type: 'number' },
      { apiName: 'powerLevel', argument: 'PL', type: 'number' },
      { apiName: 'algorithmConfig', argument: 'ALG', type: 'number' },
      { apiName: 'filename', argument: 'FN', type: 'string' },
      { apiName: 'instrumentsDataFormatEnable', argument: 'NDFEN', type: 'number' },
      { apiName: 'headingPitchRollEnable', argument: 'HPREN', type: 'number' },
      { apiName: 'bandwidth', argument: 'BW', type: 'number' },
    ],
  },
  echosounderSettings: {
    subCommands: [
      setCommand('setEcho', 'SETECHO'),
      getCommand('getEcho', 'GETECHO'),
      limitsCommand('getEchoLimits', 'GETECHOLIM'),
    ],
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(1) },
      { apiName: 'binSize', argument: 'BINSIZE', type: 'number', limit: atLeast(0) },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      dataFormat,
      ...echosounderFrequencies,
    ],
  },
  spectrumSettings: {
    subCommands: [
      setCommand('setSpectrumSettings', 'SETSPECTRUM'),
      getCommand('getSpectrumSettings', 'GETSPECTRUM'),
      limitsCommand('getSpectrumSettingLimits', 'GETSPECTRUMLIM'),
    ],
    parameters: spectrumParameters,
  },
  spectrumSecondaryPlan: {
    subCommands: [
      setCommand('setSpectrumSettings1', 'SETSPECTRUM1'),
      getCommand('getSpectrumSettings1', 'GETSPECTRUM1'),
      limitsCommand('getSpectrumSetting1Limits', 'GETSPECTRUMLIM1'),
    ],
    parameters: spectrumParameters,
  },
  loweredADCP: {
    subCommands: [setCommand('setLADCP', 'SETLADCP'), getCommand('getLADCP', 'GETLADCP')],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'minimumPressure', argument: 'MINPRESS', type: 'number' },
    ],
  },
  waveProcessingSettings: {
    subCommands: [
      setCommand('setWaveProcessing', 'SETWAVEPROC'),
      getCommand('getWaveProcessing', 'GETWAVEPROC'),
      limitsCommand('getWaveProcessingLimits', 'GETWAVEPROCLIM'),
    ],
    parameters: waveProcessingParameters,
  },
  waveProcessingSettingsAlternating: {
    subCommands: [
      setCommand('setWaveProcessing1', 'SETWAVEPROC1'),
      getCommand('getWaveProcessing1', 'GETWAVEPROC1'),
      limitsCommand('getWaveProcessing1Limits', 'GETWAVEPROC1LIM'),
    ],
    parameters: waveProcessingParameters,
  },
  triggerSettings: {
    subCommands: [
      setCommand('setTrigger', 'SETTRIG'),
      getCommand('getTrigger', 'GETTRIG'),
      limitsCommand('getTriggerLimits', 'GETTRIGLIM'),
    ],
    parameters: triggerParameters,
  },
  triggerSettingsSecondary: {
    subCommands: [
      setCommand('setTrigger1', 'SETTRIG1'),
      getCommand('getTrigger1', 'GETTRIG1'),
      limitsCommand('getTrigger1Limits', 'GETTRIGLIM1'),
    ],
    parameters: triggerParameters,
  },
  triggerMeasurement: {
    subCommands: [setCommand('trigger', 'TRIG')],
    parameters: [{ apiName: 'id', argument: 'ID', type: 'number' }],
  },
} as const satisfies CommandTable;
