import { atLeast, getCommand, limitsCommand, setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { fileNameLimit } from '../parameters';

/** The plan of a deployment, and the power and memory that it needs. */
export const plans = {
  deploymentPlanParameters: {
    subCommands: [
      setCommand('setPlan', 'SETPLAN'),
      getCommand('getPlan', 'GETPLAN'),
      limitsCommand('getPlanLimits', 'GETPLANLIM'),
    ],
    parameters: [
      { apiName: 'profileInterval', argument: 'MIAVG', type: 'number', limit: atLeast(0) },
      { apiName: 'profileEnabled', argument: 'AVG', type: 'boolean' },
      { apiName: 'currentProfileDepthInterval', argument: 'DIAVG', type: 'number', limit: atLeast(0) },

      // This is the only name that starts with a capital letter.
      { apiName: 'VerticalDirection', argument: 'VD', type: 'values', values: [0, 1, 2, 3] },
      { apiName: 'maxVerticalVelocity', argument: 'MV', type: 'number', limit: atLeast(0) },
      { apiName: 'salinity', argument: 'SA', type: 'number', limit: atLeast(0) },
      { apiName: 'burstEnabled', argument: 'BURST', type: 'boolean' },
      { apiName: 'burstInterval', argument: 'MIBURST', type: 'number', limit: atLeast(0) },
      { apiName: 'burstDepthInterval', argument: 'DIBURST', type: 'number', limit: atLeast(0) },
      { apiName: 'soundVelocity', argument: 'SV', type: 'number', limit: atLeast(0) },
      { apiName: 'filename', argument: 'FN', type: 'string', limit: fileNameLimit },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'frequency', argument: 'FREQ', type: 'number' },
      { apiName: 'numberSlotTimeTable', argument: 'NSTT', type: 'number' },
    ],
  },
  alternatingPlan: {
    subCommands: [
      setCommand('setAlternatingPlan', 'SETALTERNATE'),
      getCommand('getAlternatingPlan', 'GETALTERNATE'),
      limitsCommand('getAlternatingPlanLimits', 'GETALTERNATELIM'),
    ],
    parameters: [
      { apiName: 'useAlternatingPlan', argument: 'EN', type: 'boolean' },
      { apiName: 'primaryRunTime', argument: 'PLAN', type: 'number' },
      { apiName: 'primaryIdleTime', argument: 'IDLE', type: 'number' },
      { apiName: 'secondaryRunTime', argument: 'PLAN1', type: 'number' },
      { apiName: 'secondaryIdleTime', argument: 'IDLE1', type: 'number' },
    ],
  },
  seasonalSampling: {
    subCommands: [
      setCommand('setSeasonalSampling', 'SETSEASON1'),
      getCommand('getSeasonalSampling', 'GETSEASON1'),
    ],
    parameters: [
      { apiName: 'enable1', argument: 'EN', type: 'boolean' },
      { apiName: 'start1', argument: 'START1', type: 'Date' },
      { apiName: 'end1', argument: 'END1', type: 'Date' },
      { apiName: 'enable2', argument: 'EN2', type: 'boolean' },
      { apiName: 'start2', argument: 'START2', type: 'Date' },
      { apiName: 'end2', argument: 'END2', type: 'Date' },
      { apiName: 'enable3', argument: 'EN3', type: 'boolean' },
      { apiName: 'start3', argument: 'START3', type: 'Date' },
      { apiName: 'end3', argument: 'END3', type: 'Date' },
    ],
  },
  timeSlotTable: {
    subCommands: [subCommand('listTimeSlotTable', 'SLOTTABLELIST', 'LIST', 'multipleValuesOK')],
    parameters: [
      { apiName: 'time', argument: 'TIME', type: 'number' },
      { apiName: 'events', argument: 'EVENTS', type: 'number' },
    ],
  },
  getMemoryUse: {
    subCommands: [getCommand('getMemoryUse', 'GETMEM')],
    parameters: [
      { apiName: 'primaryPlanData', argument: 'PLAN', type: 'number' },
      { apiName: 'primaryBurstData', argument: 'BURST', type: 'number' },
      { apiName: 'primaryAverageData', argument: 'AVG', type: 'number' },
      { apiName: 'secondaryPlanData', argument: 'PLAN1', type: 'number' },
      { apiName: 'secondaryBurstData', argument: 'BURST1', type: 'number' },
      { apiName: 'secondaryAverageData', argument: 'AVG1', type: 'number' },
      { apiName: 'total', argument: 'TOTAL', type: 'number' },
    ],
  },
  getPowerUse: {
    subCommands: [getCommand('getPowerUse', 'GETPWR')],
    parameters: [
      { apiName: 'secondaryPlanPower', argument: 'PLAN', type: 'number' },
      { apiName: 'secondaryBurstPower', argument: 'BURST', type: 'number' },
      { apiName: 'secondaryAveragePower', argument: 'AVG', type: 'number' },
      { apiName: 'total', argument: 'TOTAL', type: 'number' },
    ],
  },
  getMeasuredPrecision: {
    subCommands: [
      getCommand('getPrecisionPrimary', 'GETPRECISION'),
      getCommand('getPrecisionSecondary', 'GETPRECISION1'),
    ],
    parameters: [
      { apiName: 'averageHorizontal', argument: 'AVGHORZ', type: 'number' },
      { apiName: 'burstHorizontal', argument: 'BURSTHORZ', type: 'number' },
      { apiName: 'burstVertical', argument: 'BEAM5', type: 'number' },
      { apiName: 'averageBeam', argument: 'AVGBEAM', type: 'number' },
      { apiName: 'burstBeam', argument: 'BURSTBEAM', type: 'number' },
    ],
  },
  getMiscLimits: {
    subCommands: [limitsCommand('getMiscLimits', 'GETMISCLIM')],
    parameters: [
      { apiName: 'averageProfilingRange', argument: 'AVGPR', type: 'number' },
      { apiName: 'burstProfilingRange', argument: 'BURSTPR', type: 'number' },
      { apiName: 'burstHrProfilingRange', argument: 'BURSTHRPR', type: 'number' },
    ],
  },
} as const satisfies CommandTable;
