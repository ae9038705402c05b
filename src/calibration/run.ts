import { createCalibrationEngine } from './engine/engine';
import type { CalibrationConfig, CalibrationInData, CalibrationOutData } from './types';

export interface CalibrationRun {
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
  const [outData] = JSON.parse(text, packed) as CalibrationOutData[];
  return { outData, failures };
}

/** Long lists as typed arrays, which reach another thread at once. */
function packed(_key: string, value: unknown): unknown {
  const isLong = Array.isArray(value) && value.length >= 100 && typeof value[0] === 'number';
  return isLong ? Float64Array.from(value as number[]) : value;
}

/** JSON knows lists, but no typed arrays. */
export function jsonOf(value: unknown): string {
  return JSON.stringify(value, (_key, part: unknown) =>
    ArrayBuffer.isView(part) ? Array.from(part as Float64Array) : part,
  );
}
