import { getCommand, limitsCommand, numberRange, setCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { echoCalibrationCurve } from '../parameters';

/** Calibration by the user. */
export const userCalibration = {
  instrumentUserSettings: {
    subCommands: [
      setCommand('setUser', 'SETUSER'),
      getCommand('getUser', 'GETUSER'),
      limitsCommand('getUserLimits', 'GETUSERLIM'),
    ],
    parameters: [
      { apiName: 'pressureOffset', argument: 'POFF', type: 'number', limit: numberRange(0, 11) },
      { apiName: 'magneticDeclination', argument: 'DECL', type: 'number' },
      { apiName: 'hardIronX', argument: 'HX', type: 'number' },
      { apiName: 'hardIronY', argument: 'HY', type: 'number' },
      { apiName: 'hardIronZ', argument: 'HZ', type: 'number' },
    ],
  },
  echosounderGainCalibration: {
    subCommands: [
      setCommand('setGainCalibration', 'SETUSERECHOGAIN'),
      getCommand('getGainCalibration', 'GETUSERECHOGAIN'),
      limitsCommand('getGainCalibrationLimits', 'GETUSERECHOGAINLIM'),
    ],
    parameters: [
      ...echoCalibrationCurve,
      { apiName: 'frequencyA', argument: 'FREQA', type: 'number' },
      { apiName: 'gainFrequencyA', argument: 'GAINFA', type: 'number' },
      { apiName: 'frequencyB', argument: 'FREQB', type: 'number' },
      { apiName: 'gainFrequencyB', argument: 'GAINFB', type: 'number' },
      { apiName: 'frequencyC', argument: 'FREQC', type: 'number' },
      { apiName: 'gainFrequencyC', argument: 'GAINFC', type: 'number' },
    ],
  },
  majorBeamAngleCal: {
    subCommands: [
      setCommand('setUserMajorAngle', 'SETUSERECHOMAJORANGLE'),
      getCommand('getUserMajorAngle', 'GETUSERECHOMAJORANGLE'),
      limitsCommand('getUserMajorAngleLimits', 'GETUSERECHOMAJORANGLELIM'),
    ],
    parameters: echoCalibrationCurve,
  },
  majorAngleOffsetCal: {
    subCommands: [
      setCommand('setUserMajorOffset', 'SETUSERECHOMAJOROFFSET'),
      getCommand('getUserMajorOffset', 'GETUSERECHOMAJOROFFSET'),
      limitsCommand('getUserMajorOffsetLimits', 'GETUSERECHOMAJOROFFSETLIM'),
    ],
    parameters: echoCalibrationCurve,
  },
  minorBeamAngleCal: {
    subCommands: [
      setCommand('setUserMinorAngle', 'SETUSERECHOMINORANGLE'),
      getCommand('getUserMinorAngle', 'GETUSERECHOMINORANGLE'),
      limitsCommand('getUserMinorAngleLimits', 'GETUSERECHOMINORANGLELIM'),
    ],
    parameters: echoCalibrationCurve,
  },
  minorAngleOffsetCal: {
    subCommands: [
      setCommand('setUserMinorOffset', 'SETUSERECHOMINOROFFSET'),
      getCommand('getUserMinorOffset', 'GETUSERECHOMINOROFFSET'),
      limitsCommand('getUserMinorOffsetLimits', 'GETUSERECHOMINOROFFSETLIM'),
    ],
    parameters: echoCalibrationCurve,
  },
  twoWayAngleCal: {
    subCommands: [
      setCommand('setUserTwoWayAngle', 'SETUSERECHOTWOWAYANGLE'),
      getCommand('getUserTwoWayAngle', 'GETUSERECHOTWOWAYANGLE'),
      limitsCommand('getUserTwoWayAngleLimits', 'GETUSERECHOTWOWAYANGLELIM'),
    ],
    parameters: echoCalibrationCurve,
  },
} as const satisfies CommandTable;
