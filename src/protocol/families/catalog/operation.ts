import { setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { confirmation } from '../parameters';

/** Modes, start and firmware. */
export const operation = {
  measurementMode: { subCommands: [subCommand('measurementMode', 'CO', 'ACTION', 'voidOK')], parameters: [] },
  commandMode: {
    subCommands: [subCommand('commandMode', 'MC', 'ACTION', 'multipleLinesStringOK')],
    parameters: [],
  },
  retrievalMode: { subCommands: [subCommand('retrievalMode', 'RM', 'ACTION', 'voidOK')], parameters: [] },
  deployInstrument: {
    subCommands: [subCommand('deploy', 'DEPLOY', 'SETSPECIFIED', 'numberOK')],
    parameters: [{ apiName: 'time', argument: 'TIME', type: 'Date' }],
  },
  startInstrument: {
    subCommands: [setCommand('start', 'START')],
    parameters: [{ apiName: 'plan', argument: 'PLAN', type: 'values', values: [0, 1] }],
  },
  powerDown: { subCommands: [subCommand('powerDown', 'POWERDOWN', 'ACTION', 'voidOK')], parameters: [] },
  dopplerWakeUp: { subCommands: [setCommand('bbpWakeUp', 'BBPWAKEUP')], parameters: [] },
  receiveModeOn: {
    subCommands: [subCommand('receiveModeOn', 'TESTRXON', 'ACTION', 'voidOK')],
    parameters: [],
  },
  ledBlink: { subCommands: [subCommand('ledBlink', 'LEDBLINK', 'ACTION', 'voidOK')], parameters: [] },
  secReboot: { subCommands: [setCommand('secReboot', 'SECREBOOT')], parameters: [confirmation] },
  sdToEthernetMode: { subCommands: [setCommand('sdToEthernetMode', 'SELRSIETH')], parameters: [] },
  eeMode: {
    subCommands: [{ ...subCommand('eeMode', 'EE', 'ACTION', 'voidACK'), binType: true }],
    parameters: [],
  },
  writeFirmwareMode: {
    subCommands: [{ ...subCommand('wfMode', 'WF', 'ACTION', 'voidACK'), binType: true }],
    parameters: [],
  },
  validateFirmware: {
    subCommands: [subCommand('validateFirmware', 'VALIDATEFW', 'ACTION', 'stringOK')],
    parameters: [],
  },
  invalidateFirmware: {
    subCommands: [setCommand('invalidateFirmware', 'INVALIDATE FIRMWARE')],
    parameters: [{ ...confirmation, required: true }],
  },
} as const satisfies CommandTable;
