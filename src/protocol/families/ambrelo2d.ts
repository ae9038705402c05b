import type { CommandTable, InstrumentDescriptor } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import { newerEntries } from './newer-entries';
import { pickEntries } from './pick-entries';
import { profilerNames } from './profiler-names';

export const ambrelo2DCommands = freezeTable({
  ...pickEntries(catalog, [
    'addDataLine',
    'addLogEntry',
    ...profilerNames.beamsAndCompass,
    ...profilerNames.sensorCalibration,
    'pressureCalibration',
    'pressureCalibCoeffs',
    ...profilerNames.deploymentAndFiles,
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
    'printLog',
    'saveLog',
    'sdToEthernetMode',
    'startSensorContinuous',
    'clockSettings',
    'instrumentMainSettings',
    'seasonalSampling',
    'oscilloscope',
    'secMisc',
    'deploymentPlanParameters',
    'spectrumSettings',
    'spectrumSecondaryPlan',
    'instrumentUserSettings',
    'reloadDefault',
    'saveSettings',
    'timeSlotTable',
    'startInstrument',
    'customSWParameters',
    'commandMode',
    'retrievalMode',
    'measurementMode',
    'saveHeader',
    ...profilerNames.upkeep,
    'readAbsolutePressure',
  ]),
  getHardware: newerEntries.getHardware,
  averageModeSettings: newerEntries.averageModeSettings,
  secReboot: catalog.secReboot,
  dopplerWakeUp: catalog.dopplerWakeUp,
  precisionTimeProtocol: catalog.precisionTimeProtocol,
  telemetryAvg: newerEntries.telemetryAvg,
  clockAsString: newerEntries.clockAsString,
  softwareMetaData: newerEntries.softwareMetaData,
} as const satisfies CommandTable);

export const ambrelo2DInstrumentDescriptor: InstrumentDescriptor<typeof ambrelo2DCommands> = {
  instrumentPlatform: 'qv3hs',
  family: 'ambrelo2D',
  variant: 'generic',
  functions: ambrelo2DCommands,
};
