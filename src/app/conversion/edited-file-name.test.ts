/*
 * Checks where "_edit" goes and when a name counts as a debug recording: "debug" must stand
 * directly before "talvane", and a name made of endings alone yields an empty name.
 */
import { expect, it } from 'vitest';
import { editedFileName } from './edited-file-name';

it.each([
  ['Data0007_101234.talvane', 'Data0007_101234_edit.talvane', false],
  ['Data0007_101234.debug.talvane', 'Data0007_101234_edit.debug.talvane', true],
  ['Data0007_101234.199.talvane', 'Data0007_101234_edit.199.talvane', false],
  ['site.A.debug.bin', 'site.A_edit.debug.bin', false],
  ['data', 'data_edit', false],
  ['debug.talvane', '', true],
])('%s', (name, edited, isDebugRecording) => {
  expect(editedFileName(name)).toEqual({ name: edited, isDebugRecording });
});
