import { getCommand, numberRange, setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { maxTextLength } from '../parameters';

/** Information about the instrument. */
export const state = {
  startCompassContinuous: {
    subCommands: [subCommand('startCompassContinuous', 'COMPASSCONT', 'STREAM', 'voidOK')],
    parameters: [
      { apiName: 'numberForAverage', argument: 'NAVG', type: 'number' },
      { apiName: 'saveToFile', argument: 'FN', type: 'string' },
    ],
  },
  startSensorContinuous: {
    subCommands: [subCommand('startSensorContinuous', 'SENSORCONT', 'STREAM', 'multipleValuesOK')],
    parameters: [
      { apiName: 'setResistanceRef', argument: 'REF', type: 'number' },
      { apiName: 'dly', argument: 'DLY', type: 'number' },
    ],
  },
  readAbsolutePressure: {
    subCommands: [subCommand('readAbsolutePressure', 'READABSPRESSURE', 'READ', 'multipleValuesOK')],
    parameters: [{ apiName: 'pressure', argument: 'VAL', type: 'number' }],
  },
  readEchosounder: {
    subCommands: [getCommand('readEchosounder', 'READECHO')],
    parameters: [
      { apiName: 'numRawSamplesPing1', argument: 'NRAWSAMP1', type: 'number' },
      { apiName: 'numRawCompressedPing1', argument: 'NRAWXMIT1', type: 'number' },
      { apiName: 'samplingFrequencyPing1', argument: 'SAMPFREQ1', type: 'number' },
      { apiName: 'rangeStartPing1', argument: 'RANGESTART1', type: 'number' },
      { apiName: 'numRawSamplesPing2', argument: 'NRAWSAMP2', type: 'number' },
      { apiName: 'numRawCompressedPing2', argument: 'NRAWXMIT2', type: 'number' },
      { apiName: 'samplingFrequencyPing2', argument: 'SAMPFREQ2', type: 'number' },
      { apiName: 'rangeStartPing2', argument: 'RANGESTART2', type: 'number' },
      { apiName: 'numRawSamplesPing3', argument: 'NRAWSAMP3', type: 'number' },
      { apiName: 'numRawCompressedPing3', argument: 'NRAWXMIT3', type: 'number' },
      { apiName: 'samplingFrequencyPing3', argument: 'SAMPFREQ3', type: 'number' },
      { apiName: 'rangeStartPing3', argument: 'RANGESTART3', type: 'number' },
    ],
  },
  getVoltsAndCurrents: {
    subCommands: [getCommand('getVoltsAndCurrents', 'GETAD')],
    parameters: [
      { apiName: 'rawPowerVolt', argument: 'RAWPOWER', type: 'number' },
      { apiName: 'inputCurrent', argument: 'INPCUR', type: 'number' },
      { apiName: 'transmitterInputCurrent', argument: 'TXINPCUR', type: 'number' },
      { apiName: 'transmitterCurrent', argument: 'TXCUR', type: 'number' },
      { apiName: 'actual5V3Volt', argument: 'V5V3', type: 'number' },
      { apiName: 'actual3V3Volt', argument: 'V3V3', type: 'number' },
      { apiName: 'capacityBankVolt', argument: 'CAPBANK', type: 'number' },
      { apiName: 'transmitterPowerVolt', argument: 'TXPOWER', type: 'number' },
      { apiName: 'dirBatteryVolt', argument: 'DIRBATTERY', type: 'number' },
      { apiName: 'batteryInVolt', argument: 'BATTERYIN', type: 'number' },
      { apiName: 'serialInVolt', argument: 'SERIALIN', type: 'number' },
      { apiName: 'ethernetInVolt', argument: 'ETHIN', type: 'number' },
      { apiName: 'testPoint32Volt', argument: 'TP32', type: 'number' },
      { apiName: 'testPoint33Volt', argument: 'TP33', type: 'number' },
      { apiName: 'testPoint34Volt', argument: 'TP34', type: 'number' },
      { apiName: 'testPoint35Volt', argument: 'TP35', type: 'number' },
    ],
  },
  readId: {
    subCommands: [getCommand('getId', 'ID')],
    parameters: [
      { apiName: 'instrumentName', argument: 'STR', type: 'string' },
      { apiName: 'serialNumber', argument: 'SN', type: 'number' },
    ],
  },
  instrumentNameAndNumber: {
    subCommands: [setCommand('setId', 'WBSN')],
    parameters: [
      { apiName: 'serialNumber', argument: 'SN', type: 'number', limit: numberRange(0, 2147483647) },
      { apiName: 'instrumentName', argument: 'STR', type: 'string', limit: maxTextLength(32) },
    ],
  },
  getHardware: {
    subCommands: [getCommand('getHardware', 'GETHW')],
    parameters: [
      { apiName: 'fwDspVersion', argument: 'FW', type: 'number' },
      { apiName: 'fwDspMinorVersion', argument: 'FWMINOR', type: 'number' },
      { apiName: 'fwFpgaVersion', argument: 'FPGA', type: 'number' },
      { apiName: 'fWBootloaderVersion', argument: 'BOOT', type: 'number' },
      { apiName: 'boardDigitalRevision', argument: 'DIGITAL', type: 'string' },
      { apiName: 'boardInterfaceRevision', argument: 'INTERFACE', type: 'string' },
      { apiName: 'boardAnalogRevision', argument: 'ANALOG', type: 'string' },
      { apiName: 'boardAnalog2Revision', argument: 'ANALOG2', type: 'string' },
      { apiName: 'boardSensorRevision', argument: 'SENSOR', type: 'string' },
    ],
  },
  getInstrumentState: {
    subCommands: [getCommand('getState', 'GETSTATE')],
    parameters: [
      // There is no mode 7.
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [1, 2, 3, 4, 5, 6, 8, 9, 10, 11, 12] },
      { apiName: 'deploymentTime', argument: 'DEPTIME', type: 'number' },
      { apiName: 'measurementTime', argument: 'MEASTIME', type: 'number' },
      { apiName: 'currentInstrumentTime', argument: 'CURRTIME', type: 'Date' },
      { apiName: 'wakeUpReason', argument: 'WAKEUP', type: 'values', values: [0, 1, 2, 3, 4] },
      { apiName: 'internalProcessing', argument: 'INTPROC', type: 'boolean' },
    ],
  },
  inquireState: { subCommands: [subCommand('inquireState', 'INQ', 'READ', 'numberOK')], parameters: [] },
  getError: {
    subCommands: [getCommand('getError', 'GETERROR')],
    parameters: [
      { apiName: 'asNumber', argument: 'NUM', type: 'number' },
      { apiName: 'asString', argument: 'STR', type: 'string' },
      { apiName: 'asLimits', argument: 'LIM', type: 'string' },
    ],
  },
  listDataFormats: {
    subCommands: [subCommand('listDataFormats', 'LISTDF', 'LIST', 'multipleLinesValuesOK')],
    parameters: [
      { apiName: 'id', argument: 'ID', type: 'number', required: true },
      { apiName: 'description', argument: 'DESC', type: 'string', required: true },
    ],
  },
  getAll: {
    subCommands: [subCommand('getAll', 'GETALL', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [{ apiName: 'saveToFile', argument: 'FN', type: 'string' }],
  },
} as const satisfies CommandTable;
