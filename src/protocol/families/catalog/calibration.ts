import { getCommand, numberRange, setCommand, subCommand } from '../../table-rows';
import type { CommandTable } from '../../types';
import { rotationMatrix, transferMatrix } from '../parameters';

/** Calibration values that are measured and stored in the factory. */
export const calibration = {
  beamConfiguration: {
    subCommands: [
      setCommand('setBeamConfiguration', 'BEAMCFGSET'),
      subCommand('getBeamConfiguration', 'BEAMCFGLIST', 'LIST', 'multipleValuesOK'),
    ],
    parameters: [
      { apiName: 'beamNumber', argument: 'BEAM', type: 'number', limit: numberRange(1, 10) },
      { apiName: 'theta', argument: 'THETA', type: 'number' },
      { apiName: 'phi', argument: 'PHI', type: 'number' },
      { apiName: 'beamFrequency', argument: 'FREQ', type: 'number' },
      { apiName: 'beamBandwidth', argument: 'BW', type: 'number' },
      { apiName: 'boardIndex', argument: 'BRD', type: 'number' },
      { apiName: 'hardwareBeamNumber', argument: 'HWBEAM', type: 'number' },
      { apiName: 'nominalTransducerImpedance', argument: 'ZNOM', type: 'number' },
      { apiName: 'transducerDiameter', argument: 'DIA', type: 'number' },
    ],
  },
  beamImpedance: {
    subCommands: [
      setCommand('setBeamImpedance', 'BEAMIMPSET'),
      getCommand('getBeamImpedance', 'BEAMIMPLIST'),
    ],
    parameters: [
      { apiName: 'beamNumber', argument: 'BEAM', type: 'number', limit: numberRange(1, 10) },
      { apiName: 'p0', argument: 'P0', type: 'number' },
      { apiName: 'p1', argument: 'P1', type: 'number' },
      { apiName: 'p2', argument: 'P2', type: 'number' },
      { apiName: 'p3', argument: 'P3', type: 'number' },
      { apiName: 'p4', argument: 'P4', type: 'number' },
      { apiName: 'temperature', argument: 'T1', type: 'number' },
    ],
  },
  boardConfig: {
    subCommands: [setCommand('setBoardConfig', 'BOARDSENSSET'), getCommand('getBoardConfig', 'BOARDSENSGET')],
    parameters: [
      { apiName: 'availableSensors', argument: 'AV', type: 'number' },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'headFrequency', argument: 'HF', type: 'number' },
      { apiName: 'trafoTurnRatio', argument: 'TTR', type: 'number' },
      { apiName: 'trafoTurnRatioBeam5', argument: 'TTRB5', type: 'number' },
      { apiName: 'trafoTurnRatioBeam5Aux', argument: 'TTRB5AUX', type: 'number' },
      { apiName: 'auxSerialPortSupported', argument: 'AUXRS', type: 'boolean' },
    ],
  },
  getTransferMatrices: {
    subCommands: [
      getCommand('getAverageBeamToXyz', 'GETXFAVG'),
      getCommand('getBurstBeamToXyz', 'GETXFBURST'),
    ],
    parameters: transferMatrix,
  },
  accelerometerCalibration: {
    subCommands: [
      setCommand('setAccelerometerCalibration', 'CALACCLSET'),
      getCommand('getAccelerometerCalibration', 'CALACCLGET'),
    ],
    parameters: [
      { apiName: 'linear0X', argument: 'AX', type: 'number' },
      { apiName: 'linear1X', argument: 'A1X', type: 'number' },
      { apiName: 'linear2X', argument: 'A2X', type: 'number' },
      { apiName: 'linear3X', argument: 'A3X', type: 'number' },
      { apiName: 'offset0X', argument: 'B0X', type: 'number' },
      { apiName: 'offset1X', argument: 'B1X', type: 'number' },
      { apiName: 'offset2X', argument: 'B2X', type: 'number' },
      { apiName: 'offset3X', argument: 'B3X', type: 'number' },
      { apiName: 'linear0Y', argument: 'AY', type: 'number' },
      { apiName: 'linear1Y', argument: 'A1Y', type: 'number' },
      { apiName: 'linear2Y', argument: 'A2Y', type: 'number' },
      { apiName: 'linear3Y', argument: 'A3Y', type: 'number' },
      { apiName: 'offset0Y', argument: 'B0Y', type: 'number' },
      { apiName: 'offset1Y', argument: 'B1Y', type: 'number' },
      { apiName: 'offset2Y', argument: 'B2Y', type: 'number' },
      { apiName: 'offset3Y', argument: 'B3Y', type: 'number' },
      { apiName: 'linear0Z', argument: 'AZ', type: 'number' },
      { apiName: 'linear1Z', argument: 'A1Z', type: 'number' },
      { apiName: 'linear2Z', argument: 'A2Z', type: 'number' },
      { apiName: 'linear3Z', argument: 'A3Z', type: 'number' },
      { apiName: 'offset0Z', argument: 'B0Z', type: 'number' },
      { apiName: 'offset1Z', argument: 'B1Z', type: 'number' },
      { apiName: 'offset2Z', argument: 'B2Z', type: 'number' },
      { apiName: 'offset3Z', argument: 'B3Z', type: 'number' },
    ],
  },
  acceleRotMatrix: {
    subCommands: [
      setCommand('setAcceleRotMatrix', 'CALROTACCLSET'),
      getCommand('getAcceleRotMatrix', 'CALROTACCLGET'),
    ],
    parameters: rotationMatrix,
  },
  clearAcceleRotMatrix: {
    subCommands: [subCommand('clearAcceleRotMatrix', 'CALROTACCLCLR', 'SET', 'voidOK')],
    parameters: [],
  },
  compassCalibration: {
    subCommands: [
      setCommand('setCompassCalibration', 'CALCOMPSET'),
      getCommand('getCompassCalibration', 'CALCOMPGET'),
    ],
    parameters: [
      { apiName: 'dX', argument: 'DX', type: 'number' },
      { apiName: 'dY', argument: 'DY', type: 'number' },
      { apiName: 'dZ', argument: 'DZ', type: 'number' },
      ...rotationMatrix,
    ],
  },
  echoCalibration: {
    subCommands: [
      setCommand('setEchoCalibration', 'CALECHOSET'),
      getCommand('getEchoCalibration', 'CALECHOGET'),
    ],
    parameters: [
      { apiName: 'chA0', argument: 'CHA0', type: 'number' },
      { apiName: 'chB0', argument: 'CHB0', type: 'number' },
      { apiName: 'chC0', argument: 'CHC0', type: 'number' },
    ],
  },
  pressureCalibration: {
    subCommands: [
      setCommand('setPressureCalibration', 'CALPRESSSET'),
      getCommand('getPressureCalibration', 'CALPRESSGET'),
    ],
    parameters: [
      { apiName: 'mt', argument: 'MT', type: 'number' },
      { apiName: 'rref', argument: 'RREF', type: 'number' },
      { apiName: 'rb0', argument: 'RB0', type: 'number' },
      { apiName: 'rb1', argument: 'RB1', type: 'number' },
      { apiName: 'rb2', argument: 'RB2', type: 'number' },
      { apiName: 'rb3', argument: 'RB3', type: 'number' },
      { apiName: 't0', argument: 'T0', type: 'number' },
      { apiName: 't1', argument: 'T1', type: 'number' },
      { apiName: 't2', argument: 'T2', type: 'number' },
      { apiName: 't3', argument: 'T3', type: 'number' },
      { apiName: 'sensorName', argument: 'ID', type: 'string' },
    ],
  },
  pressureCalibCoeffs: {
    subCommands: [
      setCommand('setPressureCalibCoeffs', 'CALPRESSCOEFFSET'),
      getCommand('getPressureCalibCoeffs', 'CALPRESSCOEFFGET'),
    ],
    parameters: [
      { apiName: 'a0', argument: 'A0', type: 'number' },
      { apiName: 'a1', argument: 'A1', type: 'number' },
      { apiName: 'a2', argument: 'A2', type: 'number' },
      { apiName: 'a3', argument: 'A3', type: 'number' },
      { apiName: 'b0', argument: 'B0', type: 'number' },
      { apiName: 'b1', argument: 'B1', type: 'number' },
      { apiName: 'b2', argument: 'B2', type: 'number' },
      { apiName: 'b3', argument: 'B3', type: 'number' },
      { apiName: 'c0', argument: 'C0', type: 'number' },
      { apiName: 'c1', argument: 'C1', type: 'number' },
      { apiName: 'c2', argument: 'C2', type: 'number' },
      { apiName: 'c3', argument: 'C3', type: 'number' },
      { apiName: 'd0', argument: 'D0', type: 'number' },
      { apiName: 'd1', argument: 'D1', type: 'number' },
      { apiName: 'd2', argument: 'D2', type: 'number' },
      { apiName: 'd3', argument: 'D3', type: 'number' },
    ],
  },
  temperatureCalibration: {
    subCommands: [
      setCommand('setTemperatureCalibration', 'CALTEMPSET'),
      getCommand('getTemperatureCalibration', 'CALTEMPGET'),
    ],
    parameters: [{ apiName: 'scaleReference', argument: 'SC', type: 'number' }],
  },
  tiltCalibration: {
    subCommands: [
      setCommand('setTiltCalibration', 'CALTILTSET'),
      getCommand('getTiltCalibration', 'CALTILTGET'),
    ],
    parameters: [
      { apiName: 'pitchOffset', argument: 'PO', type: 'number', limit: numberRange(-90, 90) },
      { apiName: 'rollOffset', argument: 'RO', type: 'number', limit: numberRange(-90, 90) },
    ],
  },
  storeCalibrationData: {
    subCommands: [subCommand('saveCalibrationData', 'CALSAVE', 'SET', 'voidOK')],
    parameters: [],
  },
} as const satisfies CommandTable;
