import { getCommand, setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import {
  base64Limit,
  confirmation,
  fileNameLimit,
  logName,
  maxTextLength,
  transferredPart,
} from '../parameters';

/** Files and logs on the instrument. */
export const recorder = {
  getRecorderState: {
    subCommands: [getCommand('getRecorderState', 'RECSTAT')],
    parameters: [
      { apiName: 'sectorSize', argument: 'SS', type: 'number' },
      { apiName: 'clusterSize', argument: 'CS', type: 'number' },
      { apiName: 'freeClusters', argument: 'FC', type: 'number' },
      { apiName: 'totalClusters', argument: 'TC', type: 'number' },
      { apiName: 'volumeSize', argument: 'VS', type: 'number' },
      { apiName: 'freeFiles', argument: 'FF', type: 'number' },
      { apiName: 'totalFiles', argument: 'TF', type: 'number' },
      { apiName: 'sdCardTypeAndFirmware', argument: 'PNM', type: 'string' },
    ],
  },
  listFiles: {
    subCommands: [subCommand('listFiles', 'LISTFILES', 'LIST', 'listFilesOK')],
    parameters: [{ apiName: 'option', argument: 'OPT', type: 'values', values: ['normal', 'la'] }],
  },
  download: {
    subCommands: [subCommand('download', 'DOWNLOAD', 'SETSPECIFIED', 'streamFilesOK')],
    parameters: [
      { apiName: 'filename', argument: 'FN', type: 'string', limit: fileNameLimit },
      ...transferredPart,
    ],
  },
  eraseFiles: {
    subCommands: [setCommand('erase', 'ERASE')],
    parameters: [{ ...confirmation, required: true }],
  },
  formatRecorder: { subCommands: [setCommand('format', 'FORMAT')], parameters: [confirmation] },
  readHeadFile: {
    subCommands: [setCommand('readHeadFile', 'HEADFILEREAD')],
    parameters: [
      { apiName: 'saveToFile', argument: 'FN', type: 'string' },
      { apiName: 'eraseFromSd', argument: 'ERASE', type: 'boolean' },
    ],
  },
  readConfiguration: {
    subCommands: [subCommand('readConfiguration', 'READCFG', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [{ apiName: 'filename', argument: 'FN', type: 'string', limit: fileNameLimit }],
  },
  writeToFile: {
    subCommands: [setCommand('writeToFile', 'FWRITE')],
    parameters: [
      { apiName: 'fileIdentifier', argument: 'FNUM', type: 'values', values: [0, 1] },
      { apiName: 'identifier', argument: 'ID', type: 'values', values: [0, 1, 2] },
      { apiName: 'string', argument: 'STR', type: 'string', limit: maxTextLength(200) },
      { apiName: 'stringBase64', argument: 'B64STR', type: 'string', limit: maxTextLength(200) },
    ],
  },
  addDataLine: {
    subCommands: [setCommand('addLine', 'ADDLINE')],
    parameters: [
      { apiName: 'saveToFile', argument: 'FN', type: 'string', limit: fileNameLimit },
      { apiName: 'data', argument: 'DATA', type: 'string', limit: base64Limit },
    ],
  },
  writeTagOutput: {
    subCommands: [setCommand('addTag', 'TAG')],
    parameters: [
      { apiName: 'string', argument: 'STR', type: 'string' },
      { apiName: 'addTime', argument: 'CLK', type: 'boolean' },
    ],
  },
  addLogEntry: {
    subCommands: [setCommand('addToLog', 'ADDLOG')],
    parameters: [
      {
        apiName: 'name',
        argument: 'NAME',
        type: 'values',
        required: true,
        values: ['DEPLOYMENT', 'INST4321'],
      },
      { apiName: 'message', argument: 'MSG', type: 'string', required: true, limit: maxTextLength(120) },
      { apiName: 'timeStamp', argument: 'TS', type: 'string' },
    ],
  },
  clearLog: { subCommands: [setCommand('clearLog', 'CLEARLOG')], parameters: [logName] },
  loadLog: {
    subCommands: [setCommand('loadLog', 'LOADLOG')],
    parameters: [logName, { apiName: 'saveToFile', argument: 'FN', type: 'string', required: true }],
  },
  printLog: { subCommands: [subCommand('printLog', 'PRINTLOG', 'LIST', 'readLogOK')], parameters: [logName] },
  saveLog: {
    subCommands: [setCommand('saveLog', 'SAVELOG')],
    parameters: [
      logName,
      { apiName: 'saveToFile', argument: 'FN', type: 'string', required: true },
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [0, 1] },
    ],
  },
} as const satisfies CommandTable;
