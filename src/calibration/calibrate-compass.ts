import { createCalibrationEngine } from './engine/engine';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Column } from './types';

interface CalibrationRun {
  /** Undefined if the engine returned no result. */
  outData?: CalibrationOutData;
  /** The steps that failed: a text for the user, and the cause. */
  failures: { notice: string; error: Error }[];
}

/** Calls the engine's four functions. If a step fails, the next ones are tried anyway. */
export async function calibrateCompass({
  inData,
  config,
}: {
  inData: CalibrationInData;
  config: CalibrationConfig;
}): Promise<CalibrationRun> {
  const engine = await createCalibrationEngine();
  const failures: CalibrationRun['failures'] = [];
  const attempt = (call: () => boolean, reason: string, notice = reason) => {
    try {
      if (!call()) throw new Error(reason);
    } catch (error) {
      failures.push({ notice, error: error as Error });
    }
  };
  attempt(
    () => engine._setCalibrationInData(jsonOf(inData)),
    'Error setting calibration data',
    'Error setting calibration in data',
  );
  attempt(() => engine._setCalibrationConfigData(JSON.stringify(config)), 'Error setting config data');
  attempt(() => engine._runBatchCalibration(), 'Error running calibration');
  let text = '';
  attempt(() => {
    text = engine._getCalibrationOutData();
    return true;
  }, 'Error getting calibration out data');
  const [outData] = packed(JSON.parse(text)) as CalibrationOutData[];
  return { outData, failures };
}

/** Writes typed arrays as lists, because JSON has no typed arrays. */
export const jsonOf = (value: unknown): string =>
  JSON.stringify(
    withColumns(value, (column) =>
      ArrayBuffer.isView(column) ? Array.from(column as Float64Array) : column,
    ),
  );

/** Long lists as typed arrays, which another thread can take over without copying them. */
const packed = (value: unknown): unknown =>
  withColumns(value, (column) => (column.length < 100 ? column : Float64Array.from(column)));

/**
 * A copy in which `change` has replaced every column of numbers. The replacer function of JSON.stringify could do this
 * too, but it is called for every single number, which takes longer than everything else.
 */
function withColumns(value: unknown, change: (column: Column) => unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (ArrayBuffer.isView(value) || (Array.isArray(value) && typeof value[0] === 'number')) {
    return change(value as unknown as Column);
  }
  if (Array.isArray(value)) return value.map((part) => withColumns(part, change));
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withColumns(part, change)]));
}
