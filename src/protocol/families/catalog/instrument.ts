import { atLeast, getCommand, limitsCommand, numberRange, setCommand } from '../../table-rows';
import type { CommandTable, ParameterDefinition } from '../../types';
import { clockTime, interfaceParameters, modeTimeouts, orientations } from '../parameters';

/**
 * The categories of settings. The commands that save settings and the ones that reset them have different names for
 * the bottom track.
 */
const settingsCategories = <const BottomTrack extends ParameterDefinition>(bottomTrack: BottomTrack) =>
  [
    { apiName: 'allConfiguration', argument: 'CONFIG', type: 'void' },
    { apiName: 'average', argument: 'AVG', type: 'void' },
    { apiName: 'instrument', argument: 'INST', type: 'void' },
    { apiName: 'telemetryAverage', argument: 'TMAVG', type: 'void' },
    { apiName: 'plan', argument: 'PLAN', type: 'void' },
    { apiName: 'burst', argument: 'BURST', type: 'void' },
    { apiName: 'precisionTimeProtocol', argument: 'PTP', type: 'void' },
    bottomTrack,
    { apiName: 'userCalibration', argument: 'USER', type: 'void' },
    { apiName: 'telemetryBurst', argument: 'TMBURST', type: 'void' },
    { apiName: 'altimeterTelemetry', argument: 'TMALTI', type: 'void' },
    { apiName: 'dvl', argument: 'DVL', type: 'void' },
  ] as const;

/** Interfaces, hardware and clock, and saving and resetting all settings. */
export const instrument = {
  instrumentMainSettings: {
    subCommands: [
      setCommand('setInstrument', 'SETINST'),
      getCommand('getInstrument', 'GETINST'),
      limitsCommand('getInstrumentLimits', 'GETINSTLIM'),
    ],
    parameters: [
      ...interfaceParameters,
      { apiName: 'orientation', argument: 'ORIENT', type: 'values', values: [...orientations, 'AHRS3D'] },
      ...modeTimeouts,
    ],
  },
  externalSensorSettings: {
    subCommands: [
      setCommand('setExternalSensor', 'SETEXTSENSOR'),
      getCommand('getExternalSensor', 'GETEXTSENSOR'),
      limitsCommand('getExternalSensorLimits', 'GETEXTSENSORLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'powerOutput', argument: 'PWROUT', type: 'values', values: ['OFF', '5V', '12V'] },
      { apiName: 'type', argument: 'TYPE', type: 'values', values: ['MicroCAT', 'STM-S', ''] },
    ],
  },
  oscilloscope: {
    subCommands: [
      setCommand('setOscilloscope', 'SETOSCILLOSCOPE'),
      getCommand('getOscilloscope', 'GETOSCILLOSCOPE'),
    ],
    parameters: [{ apiName: 'enable', argument: 'EN', type: 'boolean' }],
  },
  powerHardware: {
    subCommands: [setCommand('setPowerHardware', 'SETPWRHW'), getCommand('getPowerHardware', 'GETPWRHW')],
    parameters: [
      { apiName: 'enable5V3Voltage', argument: '5V3', type: 'boolean' },
      { apiName: 'fpgaPowerOn', argument: 'FPGA_PWRON', type: 'boolean' },
      { apiName: 'transmitter12VOn', argument: '12V_TX_ON', type: 'boolean' },
      { apiName: 'transmitterBoostOn', argument: 'TX_BOOST_ON_X', type: 'boolean' },
      { apiName: 'transmitterPowerOn', argument: 'TX_POWER_ON', type: 'boolean' },
      { apiName: 'transmitterCurrentMeasurementOff', argument: 'TX_CURRENT_MES_OFF', type: 'boolean' },
      { apiName: 'transmitterBoostPowerOn', argument: 'TX_BOOST_POWER_ON', type: 'boolean' },
      { apiName: 'adcEnabled', argument: 'ENB_ADC', type: 'boolean' },
      { apiName: 'transmitterDacVoltage', argument: 'TX_PWR_DAC', type: 'number' },
      { apiName: 'transmitterBoostDacVoltage', argument: 'TX_BOOST_DAC', type: 'number' },
      { apiName: 'transmitterCapacitanceChargeOn', argument: 'TX_CAP_CHARGE_ON', type: 'boolean' },
      { apiName: 'transmitterPowerOff', argument: 'TX_POWER_OFF', type: 'boolean' },
      { apiName: 'receiverEnabled', argument: 'RX_EN', type: 'boolean' },
      { apiName: 'transmitterEnabled', argument: 'TX_EN', type: 'boolean' },
    ],
  },
  secMisc: {
    subCommands: [setCommand('setSecMisc', 'SETSECMISC'), getCommand('getSecMisc', 'GETSECMISC')],
    parameters: [
      { apiName: 'recorderIsDirty', argument: 'RECDIRTY', type: 'boolean' },
      { apiName: 'reformatNeeded', argument: 'RECFORMAT', type: 'boolean' },
    ],
  },
  customSWParameters: {
    subCommands: [setCommand('setSwParams', 'STORENVOL'), getCommand('getSwParams', 'LOADNVOL')],
    parameters: [
      {
        apiName: 'fileCounter',
        argument: 'FC',
        type: 'number',
        required: true,
        limit: numberRange(0, 2147483647),
      },
    ],
  },
  clockSettings: {
    subCommands: [setCommand('setClock', 'SETCLOCK'), getCommand('getClock', 'GETCLOCK')],
    parameters: clockTime,
  },
  clockAsString: {
    subCommands: [
      setCommand('setClockAsString', 'SETCLOCKSTR'),
      getCommand('getClockAsString', 'GETCLOCKSTR'),
    ],
    parameters: [{ apiName: 'time', argument: 'TIME', type: 'string' }],
  },
  // The flags have no value, so a reply that lists them cannot be read.
  networkTimeSync: {
    subCommands: [
      setCommand('setNetworkTimeSync', 'NETSETTIMESYNC'),
      getCommand('getNetworkTimeSync', 'NETGETTIMESYNC'),
    ],
    parameters: [
      { apiName: 'none', argument: 'NONE', type: 'void' },
      { apiName: 'precisionTimeProtocol', argument: 'PTP', type: 'void' },
      { apiName: 'networkTimeProtocol', argument: 'NTP', type: 'void' },
    ],
  },
  precisionTimeProtocol: {
    subCommands: [
      setCommand('setPrecisionTimeProtocol', 'PTPSET'),
      getCommand('getPrecisionTimeProtocol', 'PTPGET'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'values', values: [0, 1, 2] },
      { apiName: 'offset', argument: 'OFFSET', type: 'number', limit: atLeast(0) },
      { apiName: 'unixTime', argument: 'CL', type: 'number' },
      { apiName: 'ip', argument: 'IP', type: 'string' },
    ],
  },
  saveSettings: {
    subCommands: [setCommand('saveSettings', 'SAVE')],
    parameters: settingsCategories({ apiName: 'telemetryBottomTrack', argument: 'TMBT', type: 'void' }),
  },
  reloadDefault: {
    subCommands: [setCommand('setDefault', 'SETDEFAULT')],
    parameters: settingsCategories({ apiName: 'bottomTrack', argument: 'BT', type: 'void' }),
  },
} as const satisfies CommandTable;
