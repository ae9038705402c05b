import type { CalibrationConfig, CalibrationInData, CalibrationOutData } from '../../calibration';
import { LogMap, reportFailure } from '../../core';
import { thinned } from './selected-range';
import { calibrateInWorker } from './workers';

/** More samples of a kind make no better result, but let the user wait. */
const MAX_SAMPLES = 100_000;

/** Nothing when the engine had no result. Steps that fail are told here; a run that fails as a whole fails. */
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
  // The text is what the engine gets in the end; a reactive object could not go to the worker.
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
