import { atLeast, getCommand, limitsCommand, setCommand } from '../table-rows';
import type { CommandTable } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import {
  averagePings,
  averageTracking,
  burstParameters,
  coordinateSystem,
  interfaceParameters,
  modeTimeouts,
  orientations,
  powerLevel,
} from './parameters';

/** Entries that several newer families have instead of, or in addition to, the entries of the catalog. */
export const newerEntries = freezeTable({
  // These families have no second analog board.
  getHardware: {
    subCommands: catalog.getHardware.subCommands,
    parameters: [
      { apiName: 'fwDspVersion', argument: 'FW', type: 'number' },
      { apiName: 'fwDspMinorVersion', argument: 'FWMINOR', type: 'number' },
      { apiName: 'fwFpgaVersion', argument: 'FPGA', type: 'number' },
      { apiName: 'fWBootloaderVersion', argument: 'BOOT', type: 'number' },
      { apiName: 'boardDigitalRevision', argument: 'DIGITAL', type: 'string' },
      { apiName: 'boardInterfaceRevision', argument: 'INTERFACE', type: 'string' },
      { apiName: 'boardAnalogRevision', argument: 'ANALOG', type: 'string' },
      { apiName: 'boardSensorRevision', argument: 'SENSOR', type: 'string' },
    ],
  },
  // The data format is near the end here, as in the reply.
  averageModeSettings: {
    subCommands: catalog.averageModeSettings.subCommands,
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      coordinateSystem,
      powerLevel,
      ...averagePings,
      { apiName: 'bandwidthSelection', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD'] },
      ...averageTracking,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [7] },
      { apiName: 'zCell', argument: 'ZCELL', type: 'number', limit: atLeast(0) },
    ],
  },
  burstSettings: {
    subCommands: catalog.burstSettings.subCommands,
    parameters: [
      { apiName: 'numCells', argument: 'NC', type: 'number', limit: atLeast(0) },
      { apiName: 'numBeams', argument: 'NB', type: 'number', limit: atLeast(0) },
      { apiName: 'cellSize', argument: 'CS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: atLeast(0) },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [3] },
      ...burstParameters,
    ],
  },
  telemetryAvg: {
    subCommands: catalog.telemetryAvg.subCommands,
    parameters: [
      ...catalog.telemetryAvg.parameters,
      { apiName: 'correlationThreshold', argument: 'CORRTH', type: 'number' },
    ],
  },
  instrumentMainSettings: {
    subCommands: catalog.instrumentMainSettings.subCommands,
    parameters: [
      ...interfaceParameters,
      { apiName: 'orientation', argument: 'ORIENT', type: 'values', values: orientations },
      ...modeTimeouts,
    ],
  },
  clockAsString: {
    subCommands: catalog.clockAsString.subCommands,
    parameters: [
      ...catalog.clockAsString.parameters,
      { apiName: 'offset', argument: 'OFFSET', type: 'string' },
      { apiName: 'timeZone', argument: 'TZ', type: 'string' },
    ],
  },
  softwareMetaData: {
    subCommands: [
      setCommand('setSoftwareMetaData', 'SETSWMETA'),
      getCommand('getSoftwareMetaData', 'GETSWMETA'),
      limitsCommand('getSoftwareMetaDataLimit', 'GETSWMETALIM'),
    ],
    parameters: [{ apiName: 'softwareVersion', argument: 'SWVER', type: 'string' }],
  },
} as const satisfies CommandTable);
