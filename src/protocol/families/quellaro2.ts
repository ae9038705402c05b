import { atLeast, getCommand, limitsCommand, setCommand } from '../table-rows';
import type { CommandTable, InstrumentDescriptor } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import { newerEntries } from './newer-entries';
import { pickEntries } from './pick-entries';
import { profilerNames } from './profiler-names';
import { averagePings, coordinateSystem, powerLevel, spectrumSampling, waveFrequencies } from './parameters';

const settingsCategories = [
  { apiName: 'allConfiguration', argument: 'CONFIG', type: 'void' },
  { apiName: 'average', argument: 'AVG', type: 'void' },
  { apiName: 'instrument', argument: 'INST', type: 'void' },
  { apiName: 'telemetryAverage', argument: 'TMAVG', type: 'void' },
  { apiName: 'plan', argument: 'PLAN', type: 'void' },
  { apiName: 'burst', argument: 'BURST', type: 'void' },
  { apiName: 'userCalibration', argument: 'USER', type: 'void' },
  { apiName: 'telemetryBurst', argument: 'TMBURST', type: 'void' },
] as const;

export const quellaro2Commands = freezeTable({
  ...pickEntries(catalog, [
    'addDataLine',
    'addLogEntry',
    ...profilerNames.beamsAndCompass,
    ...profilerNames.sensorCalibration,
    ...profilerNames.deploymentAndFiles,
    'getInstrumentState',
    'getError',
    ...profilerNames.headAndLimits,
    'powerDown',
    'ledBlink',
    'listFiles',
    'listDataFormats',
    'loadLog',
    'printLog',
    'saveLog',
    'startSensorContinuous',
    'clockSettings',
    'externalSensorSettings',
    'seasonalSampling',
    'telemetryBurst',
    'oscilloscope',
    'deploymentPlanParameters',
    'burstSettings',
    'spectrumSecondaryPlan',
    'instrumentUserSettings',
    'waveTelemetry',
    'timeSlotTable',
    'startInstrument',
    'customSWParameters',
    'commandMode',
    'retrievalMode',
    'measurementMode',
    'saveHeader',
    'telemetryFileSize',
    ...profilerNames.upkeep,
  ]),
  getHardware: {
    subCommands: catalog.getHardware.subCommands,
    parameters: [
      ...newerEntries.getHardware.parameters,
      { apiName: 'cradle', argument: 'CRADLE', type: 'string' },
    ],
  },
  pressureSensorInfo: {
    subCommands: [getCommand('getPressureSensorInfo', 'READPRESSINFO')],
    parameters: [
      { apiName: 'equipment', argument: 'EQ', type: 'number' },
      { apiName: 'place', argument: 'PLACE', type: 'number' },
      { apiName: 'file', argument: 'FILE', type: 'number' },
      { apiName: 'dateString', argument: 'DATE', type: 'string' },
      { apiName: 'pressureMode', argument: 'PMODE', type: 'values', values: ['PAA'] },
      { apiName: 'minPressure', argument: 'PMIN', type: 'number' },
      { apiName: 'maxPressure', argument: 'PMAX', type: 'number' },
    ],
  },
  averageModeSettings: {
    subCommands: catalog.averageModeSettings.subCommands,
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [7] },
      coordinateSystem,
      powerLevel,
      ...averagePings,
      { apiName: 'bandwidthSelection', argument: 'BW', type: 'values', values: ['NARROW'] },
      { apiName: 'zCell', argument: 'ZCELL', type: 'number', limit: atLeast(0) },
    ],
  },
  // The name of the limits function has a lowercase c.
  avgZCell: {
    subCommands: [
      setCommand('setAvgZCell', 'SETAVGZCELL'),
      getCommand('getAvgZCell', 'GETAVGZCELL'),
      limitsCommand('getAvgZcellLimits', 'GETAVGZCELLLIM'),
    ],
    parameters: [
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      powerLevel,
      { apiName: 'velocityRange', argument: 'VR', type: 'number', limit: atLeast(0) },
    ],
  },
  triggerMeasurement: catalog.triggerMeasurement,
  triggerSettings: catalog.triggerSettings,
  triggerSettingsSecondary: catalog.triggerSettingsSecondary,
  telemetryAvg: {
    subCommands: catalog.telemetryAvg.subCommands,
    parameters: [
      ...newerEntries.telemetryAvg.parameters,
      { apiName: 'inductiveModemOutput', argument: 'IMMO', type: 'boolean' },
    ],
  },
  inductiveModem: {
    subCommands: [
      setCommand('setInductiveModem', 'SETIMM'),
      getCommand('getInductiveModem', 'GETIMM'),
      limitsCommand('getInductiveModemLimits', 'GETIMMLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'deviceId', argument: 'ID', type: 'number' },
      { apiName: 'powerLevel', argument: 'PL', type: 'values', values: ['LOW', 'HIGH'] },
      { apiName: 'hostId', argument: 'HOSTID', type: 'string' },
    ],
  },
  waveProcessingSettings: {
    subCommands: catalog.waveProcessingSettings.subCommands,
    parameters: [
      { apiName: 'enableWaveProcessing', argument: 'EN', type: 'boolean' },
      { apiName: 'mountingHeight', argument: 'MOUNTHEIGHT', type: 'number' },
      { apiName: 'method', argument: 'MODE', type: 'values', values: ['PUV'] },
      ...waveFrequencies,
    ],
  },
  instrumentMainSettings: newerEntries.instrumentMainSettings,
  impedanceCableCouplerTest: {
    subCommands: [getCommand('readImpedanceCableCouplerTest', 'READIMCCT')],
    parameters: [
      { apiName: 'status', argument: 'STATUS', type: 'string' },
      { apiName: 'z', argument: 'Z', type: 'number' },
    ],
  },
  burstHR: {
    subCommands: catalog.burstHR.subCommands,
    parameters: [
      { apiName: 'processingOption', argument: 'PROC', type: 'values', values: [0, 1] },
      { apiName: 'pulseLag', argument: 'LAG', type: 'number' },
      { apiName: 'sideCorrelators', argument: 'SCORR', type: 'number' },
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      powerLevel,
    ],
  },
  getMeasuredPrecision: {
    subCommands: catalog.getMeasuredPrecision.subCommands,
    parameters: [
      { apiName: 'averageHorizontal', argument: 'AVGHORZ', type: 'number' },
      { apiName: 'burstHorizontal', argument: 'BURSTHORZ', type: 'number' },
      { apiName: 'averageBeam', argument: 'AVGBEAM', type: 'number' },
      { apiName: 'burstBeam', argument: 'BURSTBEAM', type: 'number' },
    ],
  },
  reloadDefault: { subCommands: catalog.reloadDefault.subCommands, parameters: settingsCategories },
  saveSettings: { subCommands: catalog.saveSettings.subCommands, parameters: settingsCategories },
  alternatingPlan: catalog.alternatingPlan,
  readAbsolutePressure: catalog.readAbsolutePressure,
  spectrumSettings: {
    subCommands: catalog.spectrumSettings.subCommands,
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      {
        apiName: 'bandwidth',
        argument: 'BW',
        type: 'values',
        values: ['NARROW', 'MEDIUM', 'BROAD', 'ULTRA', 'FULL'],
      },
      ...spectrumSampling,
    ],
  },
  clockAsString: newerEntries.clockAsString,
  softwareMetaData: newerEntries.softwareMetaData,
} as const satisfies CommandTable);

export const quellaro2InstrumentDescriptor: InstrumentDescriptor<typeof quellaro2Commands> = {
  instrumentPlatform: 'qv3hs',
  family: 'quellaro2',
  variant: 'generic',
  functions: quellaro2Commands,
};
