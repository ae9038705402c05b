import { atLeast } from '../table-rows';
import type { CommandTable, InstrumentDescriptor } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import { newerEntries } from './newer-entries';
import { pickEntries } from './pick-entries';
import { profilerNames } from './profiler-names';
import {
  averagePings,
  averageTracking,
  coordinateSystem,
  echosounderFrequencies,
  powerLevel,
} from './parameters';

export const halvestraCommands = freezeTable({
  ...pickEntries(catalog, [
    'addDataLine',
    'addLogEntry',
    'dopplerWakeUp',
    ...profilerNames.beamsAndCompass,
    'echoCalibration',
    ...profilerNames.sensorCalibration,
    'pressureCalibration',
    'pressureCalibCoeffs',
    ...profilerNames.deploymentAndFiles,
    'getHardware',
    'getInstrumentState',
    'getError',
    'getMeasuredPrecision',
    ...profilerNames.headAndLimits,
    'networkTimeSync',
    'powerDown',
    'ledBlink',
    'listDataFormats',
    'listFiles',
    'loadLog',
    'precisionTimeProtocol',
    'printLog',
    'readEchosounder',
    'saveLog',
    'secReboot',
    'sdToEthernetMode',
    'startSensorContinuous',
    'alternatingPlan',
    'clockSettings',
    'instrumentMainSettings',
    'seasonalSampling',
    'burstHR',
    'loweredADCP',
    'telemetryAltimeter',
    'telemetryBurst',
    'clockAsString',
    'oscilloscope',
    'secMisc',
    'deploymentPlanParameters',
    'bottomTrackHardware',
    'triggerSettings',
    'spectrumSettings',
    'spectrumSecondaryPlan',
    'instrumentUserSettings',
    'reloadDefault',
    'majorBeamAngleCal',
    'majorAngleOffsetCal',
    'minorBeamAngleCal',
    'minorAngleOffsetCal',
    'echosounderGainCalibration',
    'twoWayAngleCal',
    'waveProcessingSettings',
    'waveTelemetry',
    'saveSettings',
    'timeSlotTable',
    'startInstrument',
    'customSWParameters',
    'triggerMeasurement',
    'commandMode',
    'retrievalMode',
    'measurementMode',
    'saveHeader',
    'telemetryFileSize',
    ...profilerNames.upkeep,
  ]),
  averageModeSettings: {
    subCommands: catalog.averageModeSettings.subCommands,
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [3] },
      coordinateSystem,
      powerLevel,
      ...averagePings,
      { apiName: 'bandwidthSelection', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD'] },
      ...averageTracking,
    ],
  },
  burstSettings: newerEntries.burstSettings,
  echosounderSettings: {
    subCommands: catalog.echosounderSettings.subCommands,
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(1) },
      { apiName: 'binSize', argument: 'BINSIZE', type: 'number', limit: atLeast(0) },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [3] },
      ...echosounderFrequencies,
    ],
  },
  externalSensorSettings: {
    subCommands: catalog.externalSensorSettings.subCommands,
    parameters: [{ apiName: 'enable', argument: 'EN', type: 'boolean' }],
  },
  bottomTrackSettings: catalog.bottomTrackSettings,
  telemetryBt: catalog.telemetryBt,
  triggerSettingsSecondary: catalog.triggerSettingsSecondary,
  waveProcessingSettingsAlternating: catalog.waveProcessingSettingsAlternating,
  waveTelemetryAltPlan: catalog.waveTelemetryAltPlan,
  readAbsolutePressure: catalog.readAbsolutePressure,
  telemetryAvg: newerEntries.telemetryAvg,
} as const satisfies CommandTable);

export const halvestraInstrumentDescriptor: InstrumentDescriptor<typeof halvestraCommands> = {
  instrumentPlatform: 'qv3hs',
  family: 'halvestra',
  variant: 'generic',
  functions: halvestraCommands,
};

const { getHardware: _, ...withoutHardware } = halvestraCommands;

/** For instruments that don't report their hardware versions. */
export const halvestraWithoutHardwareInstrumentDescriptor: InstrumentDescriptor<typeof withoutHardware> = {
  instrumentPlatform: 'qv3hs',
  family: 'halvestra',
  variant: 'withoutHardware',
  functions: withoutHardware,
};
