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
  return { outData: (JSON.parse(text) as CalibrationOutData[])[0], failures };
}

/** JSON knows lists, but no typed arrays. */
export function jsonOf(value: unknown): string {
  return JSON.stringify(value, (_key, part: unknown) =>
    ArrayBuffer.isView(part) ? Array.from(part as Float64Array) : part,
  );
}
