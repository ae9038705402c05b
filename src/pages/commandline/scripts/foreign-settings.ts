import { scriptLines } from '../../../device';

/** Settings that fit only the instrument from which they come. */
const individualSettings = { SETMAGCAL: 'compass calibration', SETETH: 'network address' };

/**
 * Returns a warning if the script was read from an instrument with a different serial number, and contains settings that fit
 * only that instrument.
 */
export function foreignSettingsWarning(script: string, serialNumber: number): string | undefined {
  const origin = Number(/^# Instrument:.* SN(\d+)/m.exec(script)?.[1]); // 0 if it was unknown
  if (!origin || !serialNumber || origin === serialNumber) return undefined;
  const lines = scriptLines(script);
  const found = Object.entries(individualSettings)
    .filter(([command]) => lines.some((line) => new RegExp(`^(\\$PKRV,)?${command}\\b`, 'i').test(line)))
    .map(([command, meaning]) => `${command} (${meaning})`);
  if (found.length === 0) return undefined;
  return `This script was read from SN ${origin}. Before you run it on SN ${serialNumber}, delete these lines from the file: ${found.join(' and ')}.`;
}
