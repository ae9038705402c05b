import { answerEndOfLine } from '../../basics';
import type { FirmwareVersion } from '../types';

/** The order of the values in a GETFW reply without the extra version. */
const fields = [
  'fwString',
  'fwMajorVersion',
  'fwMinorVersion',
  'fwPatchVersion',
  'fwBuildVersion',
  'fwHash',
  'fwDvlVersion',
  'fwDvlMinorVersion',
  'fwDvlBootVersion',
  'fwDvlFpgaVersion',
] as const;
const textFields: readonly string[] = ['fwString', 'fwHash'];
const EXTRA_VERSION = 4;

/** Parses the text of a GETFW reply, with or without the extra version that newer firmware adds. */
export function parseFirmwareText(reply: string): FirmwareVersion {
  const lines = reply.trim().split('\r\n');
  if (answerEndOfLine(lines.at(-1)!) === 'OK') lines.pop();
  const values = lines.join(',').split(',');
  if (values.length === fields.length + 1) values.splice(EXTRA_VERSION, 1);
  const entries = fields.map((field, index) => {
    const text = values[index]?.trim().replaceAll('"', '');
    return [field, textFields.includes(field) ? text : text ? Number(text) : NaN];
  });
  const isComplete =
    values.length === fields.length &&
    entries.every(([, value]) => value !== undefined && !Number.isNaN(value));
  if (!isComplete) throw new Error(`The firmware version cannot be read from '${reply.trim()}'`);
  return Object.fromEntries(entries) as FirmwareVersion;
}
