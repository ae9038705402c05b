import { getCommand, limitsCommand, setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { confirmation, coordinateSystem, transferredPart, waveTelemetryParameters } from '../parameters';

/** The contents of the telemetry, and the telemetry file. */
export const telemetry = {
  telemetryAvg: {
    subCommands: [
      setCommand('setTelemetryAvg', 'SETTMAVG'),
      getCommand('getTelemetryAvg', 'GETTMAVG'),
      limitsCommand('getTelemetryAvgLimits', 'GETTMAVGLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'cellsDivisor', argument: 'CD', type: 'number' },
      { apiName: 'profileDivisor', argument: 'PD', type: 'number' },
      { apiName: 'averageInterval', argument: 'AVG', type: 'number' },
      { apiName: 'storeVelocity', argument: 'TV', type: 'boolean' },
      { apiName: 'storeAmplitude', argument: 'TA', type: 'boolean' },
      { apiName: 'storeCorrelation', argument: 'TC', type: 'boolean' },
      coordinateSystem,
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'dataFormat', argument: 'DF', type: 'number' },
      { apiName: 'disableTilt', argument: 'DISTILT', type: 'boolean' },
      { apiName: 'discardPoorCorrelatedData', argument: 'TPG', type: 'boolean' },
      { apiName: 'enableVerticalBinMapping', argument: 'MAPBINS', type: 'boolean' },
    ],
  },
  telemetryBurst: {
    subCommands: [
      setCommand('setTelemetryBurst', 'SETTMBURST'),
      getCommand('getTelemetryBurst', 'GETTMBURST'),
      limitsCommand('getTelemetryBurstLimits', 'GETTMBURSTLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'burstNumber', argument: 'NS', type: 'number' },
      coordinateSystem,
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'dataFormat', argument: 'DF', type: 'number' },
      { apiName: 'enableAvgOverSamples', argument: 'ENAVG', type: 'boolean' },
      { apiName: 'enableVerticalBinMapping', argument: 'MAPBINS', type: 'boolean' },
    ],
  },
  telemetryBt: {
    subCommands: [
      setCommand('setTelemetryBt', 'SETTMBT'),
      getCommand('getTelemetryBt', 'GETTMBT'),
      limitsCommand('getTelemetryBtLimits', 'GETTMBTLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      coordinateSystem,
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [300, 301, 302, 303] },
      { apiName: 'numberOfPings', argument: 'NPING', type: 'number' },
      { apiName: 'fomThreshold', argument: 'FOMTH', type: 'number' },
    ],
  },
  telemetryAltimeter: {
    subCommands: [
      setCommand('setTelemetryAltimeter', 'SETTMALTI'),
      getCommand('getTelemetryAltimeter', 'GETTMALTI'),
      limitsCommand('getTelemetryAltimeterLimits', 'GETTMALTILIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'includeTimeStamp', argument: 'TS', type: 'boolean' },
      { apiName: 'includeQualityParameter', argument: 'TQ', type: 'boolean' },
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'altimeterTelemetryFormat', argument: 'DF', type: 'values', values: [200, 201] },
      { apiName: 'enablePitchAndRoll', argument: 'TPR', type: 'boolean' },
    ],
  },
  waveTelemetry: {
    subCommands: [
      setCommand('setWaveTelemetry', 'SETTMWAVE'),
      getCommand('getWaveTelemetry', 'GETTMWAVE'),
      limitsCommand('getWaveTelemetryLimits', 'GETTMWAVELIM'),
    ],
    parameters: waveTelemetryParameters,
  },
  waveTelemetryAltPlan: {
    subCommands: [
      setCommand('setWaveTelemetry1', 'SETTMWAVE1'),
      getCommand('getWaveTelemetry1', 'GETTMWAVE1'),
      limitsCommand('getWaveTelemetry1Limits', 'GETTMWAVE1LIM'),
    ],
    parameters: waveTelemetryParameters,
  },
  downloadTelemetry: {
    subCommands: [subCommand('downloadTelemetry', 'DOWNLOADTM', 'SETSPECIFIED', 'streamFilesOK')],
    parameters: transferredPart,
  },
  eraseTelemetryFile: {
    subCommands: [setCommand('eraseTelemetryFile', 'ERASETM')],
    parameters: [confirmation],
  },
  telemetryFileSize: {
    subCommands: [subCommand('telemetryState', 'TMSTAT', 'READ', 'numberOK')],
    parameters: [],
  },
  saveHeader: { subCommands: [subCommand('storeHeader', 'STOREHEADERTM', 'SET', 'voidOK')], parameters: [] },
} as const satisfies CommandTable;
