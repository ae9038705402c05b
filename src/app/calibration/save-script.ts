import { dataFiles, explainFileError, formatUtcDate, LogMap, reportFailure, saveFile } from '../../core';
import type { FileSettings } from './file-settings';

/** Saves the script where the user chooses. False when nothing was saved; a failure is told. */
export async function saveCalibrationScript(
  script: string,
  { instrumentName, serialNumber }: FileSettings,
): Promise<boolean> {
  const number = String(serialNumber).padStart(6, '0');
  const name = `Calibration ${instrumentName} SN${number} ${formatUtcDate(new Date(), 'compact')}`;
  try {
    // A picker refuses names that hold a path.
    return await saveFile(`${name.replace(/[^ -~]|[\\/:*?"<>|]/g, '_')}.cfg`, dataFiles('.cfg'), script);
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.WRITE_FILES_ERROR,
      message: 'Could not save the calibration',
      advice: explainFileError(error) ?? 'Try again, or choose another location.',
    });
    return false;
  }
}
