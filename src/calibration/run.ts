import { createCalibrationEngine } from './engine/engine';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData, Column } from './types';

interface CalibrationRun {
  /** Absent when the engine gave none. */
  outData?: CalibrationOutData;
  /** The steps that failed, in words for the user, and why. */
  failures: { notice: string; error: Error }[];
}

/** Makes the engine's four calls. A step that fails doesn't hold up the next. */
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

/** JSON knows lists, but no typed arrays. */
export const jsonOf = (value: unknown): string =>
  JSON.stringify(
    withColumns(value, (column) =>
      ArrayBuffer.isView(column) ? Array.from(column as Float64Array) : column,
    ),
  );

/** Long lists as typed arrays, which reach another thread at once. */
const packed = (value: unknown): unknown =>
  withColumns(value, (column) => (column.length < 100 ? column : Float64Array.from(column)));

/**
 * A copy with other columns of numbers. JSON could change them on its way, but would ask for every single number,
 * which takes longer than all the rest.
 */
function withColumns(value: unknown, change: (column: Column) => unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (ArrayBuffer.isView(value) || (Array.isArray(value) && typeof value[0] === 'number')) {
    return change(value as unknown as Column);
  }
  if (Array.isArray(value)) return value.map((part) => withColumns(part, change));
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withColumns(part, change)]));
}
