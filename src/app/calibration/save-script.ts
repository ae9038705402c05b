import { dataFiles, explainFileError, formatUtcDate, LogMap, reportFailure, saveFile } from '../../core';
import type { FileSettings } from './file-settings';

/** Saves the script to a file that the user chooses. Returns false if nothing was saved. Reports a failure. */
export async function saveCalibrationScript(
  script: string,
  { instrumentName, serialNumber }: FileSettings,
): Promise<boolean> {
  const number = String(serialNumber).padStart(6, '0');
  const name = `Calibration ${instrumentName} SN${number} ${formatUtcDate(new Date(), 'compact')}`;
  try {
    // A file picker refuses names that contain a path.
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
