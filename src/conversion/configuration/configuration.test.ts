/*
 * Checks reading, rebuilding and replacing the configuration record of a data file, using small
 * files joined from generated records. Some records are cut short or given a wrong checksum, to
 * pin down which bytes survive a replacement. Results are compared byte for byte with the expected
 * file.
 */
import { expect, it } from 'vitest';
import { memoryOutput } from '../../../tests/conversion/memory-output';
import { buildAhrs, buildText, frameRecord, withWrongDataChecksum } from '../../../tests/instrument/records';
import { StringData } from '../../records';
import { readConfiguration } from './read-configuration';
import { rebuildStringDataRecord } from './rebuild-record';
import { replaceConfiguration } from './replace-configuration';

/**
 * The headings differ so that a lost, repeated or reordered record shows up in the comparison.
 */
const [first, second, third] = [1, 2, 3].map((heading) => buildAhrs({ heading }));
const fileOf = (...records: Uint8Array[]) => new Blob([Buffer.concat(records)]);

/** Returns the contents of the file after its configuration has been replaced. */
async function replace(record: Uint8Array, ...records: Uint8Array[]): Promise<Buffer | undefined> {
  const { output, written } = memoryOutput();
  const file = fileOf(...records);
  const { position } = await readConfiguration(file);
  await replaceConfiguration({ file, record, position, output });
  return written();
}

it.each([
  ['a byte before the text', '\u0010ID,SN=1\r\n', 'ID,SN=1\r\n', '\u0010new'],
  ['the text alone', 'ID,SN=1', 'ID,SN=1\r\n', 'new'],
])('reads and rebuilds a configuration with %s', async (_what, stored, shown, saved) => {
  // The leading byte is hidden from the shown text but put back when saving, and a missing line
  // break is added to the shown text only. The plain comment record must not be taken for the
  // configuration.
  const { text, record } = await readConfiguration(fileOf(first, buildText(stored), buildText('a comment')));
  expect(text).toBe(shown);
  const rebuilt = new StringData(rebuildStringDataRecord(new StringData(record), 'new'));
  expect(rebuilt.isValid).toBe(true);
  expect(new TextDecoder().decode(rebuilt.rawData)).toBe(saved);
});

it('returns an empty text for a file without a configuration, and undefined for a file without records', async () => {
  const { text, record, bytesRead } = await readConfiguration(fileOf(first, Buffer.from('garbage')));
  // Only whole records count as read, so the garbage after the first one adds nothing.
  expect([text, bytesRead]).toEqual(['', first.length]);
  const added = rebuildStringDataRecord(new StringData(record), 'é');
  // A configuration made from the empty record gets the leading byte, and its text is stored as
  // UTF-8: 'é' takes two bytes, which makes three bytes of data.
  expect([...added]).toEqual([...frameRecord(160, Buffer.from('\u0010é'), { family: 0x16 })]);
  expect(await readConfiguration(fileOf(Buffer.from('garbage')))).toMatchObject({
    text: undefined,
    bytesRead: 0,
  });
});

it('refuses a text that does not fit its record', () => {
  const record = new StringData(buildText('text'));
  expect(() => rebuildStringDataRecord(record, 'x'.repeat(65_536))).toThrow('Invalid data');
  const long = new StringData(buildText('text', { headerSize: 12 }));
  expect(() => rebuildStringDataRecord(long, '')).toThrow('Expected String Data Header size to be 10');
});

it('puts the configuration first, and copies every byte of the other records once', async () => {
  const configuration = buildText('ID,SN=1');
  const comment = buildText('a comment');
  // A record with missing bytes overlaps the records after it.
  const short = second.subarray(0, second.length - 7);
  const record = buildText('new');
  const damaged = withWrongDataChecksum(configuration);
  // Seven bytes are missing from the short record, so its stated length reaches seven bytes into
  // the third one; these must appear once in the result. The damaged configuration and the
  // incomplete 30 bytes at the end are dropped.
  expect(await replace(record, first, comment, damaged, short, third, first.subarray(0, 30))).toEqual(
    Buffer.concat([record, first, comment, short, third]),
  );
});

it('keeps the records that a damaged configuration overlaps', async () => {
  const damaged = buildText('ID,SN=1').subarray(0, 13);
  const others = Buffer.concat([first, second]);
  // An empty new record removes the configuration. Only its 13 remaining bytes may go, although
  // its stated length reaches into the next record.
  expect(await replace(new Uint8Array(0), damaged, first, second)).toEqual(others);
  // A damaged record that overlaps the old configuration keeps no part of it.
  const sound = buildText('ID,SN=2');
  // With a whole configuration in the file, that one is removed, and the 13 damaged bytes before
  // it are copied like any other data.
  expect(await replace(new Uint8Array(0), damaged, sound, first, second)).toEqual(
    Buffer.concat([damaged, others]),
  );
});

it('keeps what has been written if it is canceled', async () => {
  const { output, written } = memoryOutput();
  const record = buildText('new');
  // Calls the function directly, since the helper above takes no signal and would reject before
  // returning what was written. The signal is aborted from the start, yet the new record is
  // expected in the output, without the first record of the file.
  const saving = replaceConfiguration(
    { file: fileOf(first), record, position: undefined, output },
    { signal: AbortSignal.abort() },
  );
  await expect(saving).rejects.toMatchObject({ name: 'AbortError' });
  expect(written()).toEqual(Buffer.from(record));
});
