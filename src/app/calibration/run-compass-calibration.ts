import type { CalibrationConfig, CalibrationInData, CalibrationOutData } from '../../calibration';
import { LogMap, reportFailure } from '../../core';
import { thinned } from './selected-range';
import { calibrateInWorker } from './workers';

/** Maximum number of samples of each kind. More take longer, but don't improve the result. */
const MAX_SAMPLES = 100_000;

/** Returns undefined if the engine has no result. Reports failed steps; throws if the whole run fails. */
export async function runCompassCalibration(
  inData: CalibrationInData,
  config: CalibrationConfig,
  signal: AbortSignal,
): Promise<CalibrationOutData | undefined> {
  const columns = Object.entries(inData).map(
    ([name, column]) => [name, thinned(column, MAX_SAMPLES)] as const,
  );
  const few = Object.fromEntries(columns) as unknown as CalibrationInData;
  const transfer = columns.map(([, { buffer }]) => buffer);
  // A reactive object can't be sent to the worker, so a plain copy is sent.
  const plainConfig = JSON.parse(JSON.stringify(config)) as CalibrationConfig;
  const { outData, failures } = await calibrateInWorker(
    { inData: few, config: plainConfig },
    { signal, transfer },
  );
  for (const { notice, error } of failures) {
    await reportFailure(error, { code: LogMap.COMPASS_CALIBRATION_FAILED, message: notice });
  }
  return outData;
}
