import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Column } from '../types';
import { estimateIron } from './estimate-iron';

/** The four functions of a calibration engine, to be called once each in this order. Input and output are JSON. */
interface CalibrationEngine {
  /** Returns false if the text contains no samples. */
  _setCalibrationInData(text: string): boolean;
  _setCalibrationConfigData(text: string): boolean;
  /** Returns false if there is no result. */
  _runBatchCalibration(): boolean;
  /** A list whose first element is the result. */
  _getCalibrationOutData(): string;
}

/** Asynchronous, so that an engine that must be loaded first can replace this one. */
export async function createCalibrationEngine(): Promise<CalibrationEngine> {
  let inData: CalibrationInData | undefined;
  let config: CalibrationConfig | undefined;
  let result: CalibrationOutData | undefined;
  return {
    _setCalibrationInData(text) {
      const lists = parsed(text, isInData);
      inData = lists && {
        magTime: columnOf(lists.magTime),
        magX: columnOf(lists.magX),
        magY: columnOf(lists.magY),
        magZ: columnOf(lists.magZ),
        ahrsTime: columnOf(lists.ahrsTime),
        heading: columnOf(lists.heading),
        roll: columnOf(lists.roll),
        pitch: columnOf(lists.pitch),
      };
      return inData !== undefined;
    },
    _setCalibrationConfigData(text) {
      config = parsed(text, isConfig);
      return config !== undefined;
    },
    _runBatchCalibration() {
      result = inData && config && estimateIron(inData, config);
      return result !== undefined;
    },
    _getCalibrationOutData: () => JSON.stringify(result ? [result] : []),
  };
}

function parsed<Kind>(text: string, isKind: (value: unknown) => value is Kind): Kind | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isKind(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** JSON contains null instead of NaN, and a typed array would turn null into 0. */
function columnOf(list: Column): Float64Array {
  const column = new Float64Array(list.length);
  for (let at = 0; at < list.length; at++) column[at] = typeof list[at] === 'number' ? list[at] : NaN;
  return column;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

function isInData(value: unknown): value is CalibrationInData {
  const columns = ['magTime', 'magX', 'magY', 'magZ', 'ahrsTime', 'heading', 'roll', 'pitch'];
  return isRecord(value) && columns.every((name) => Array.isArray(value[name]));
}

function isConfig(value: unknown): value is CalibrationConfig {
  const isTriple = (list: unknown) => Array.isArray(list) && list.length === 3;
  const isMatrix = (rows: unknown) => isTriple(rows) && (rows as unknown[]).every(isTriple);
  return (
    isRecord(value) &&
    [value.hiInit, value.hiFile ?? value.hiInit].every(isTriple) &&
    [value.siInit, value.siFile ?? value.siInit].every(isMatrix) &&
    ['calibrationMode', 'calibrationLevel', 'rotXY', 'rotXZ', 'rotYZ'].every((name) => name in value)
  );
}
