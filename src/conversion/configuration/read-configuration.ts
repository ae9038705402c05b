import { ConfigurationSearch, StringData, type RecordCutter } from '../../records';
import { readRecords, type Reading } from '../input/read-records';
import type { ConversionOptions, InputFile } from '../messages';
import { throttled } from '../throttled';
import { emptyConfigurationRecord, hasLeadingByte } from './rebuild-record';

export interface FoundConfiguration {
  /** Undefined if the file contains no record. */
  readonly text: string | undefined;
  /** The record with this text, or an empty one if the file has no configuration. */
  readonly record: Uint8Array<ArrayBuffer>;
  /** Position of the record in the file, or undefined if the file has no configuration. */
  readonly position: number | undefined;
  /** Total length of all whole records. */
  readonly bytesRead: number;
}

/** Finds the configuration in a data file, and how much of the file can be read. */
export async function readConfiguration(
  file: InputFile,
  {
    onProgress,
    ...reading
  }: Pick<ConversionOptions, 'onProgress'> & Pick<Reading, 'signal' | 'onBytes'> = {},
): Promise<FoundConfiguration> {
  const search = new ConfigurationSearch('first');
  let found: Uint8Array<ArrayBuffer> | undefined;
  let position: number | undefined;
  let bytesRead = 0;
  const visit = (cutter: RecordCutter) => {
    ({ bytesRead } = cutter);
    if (!search.finds(cutter)) return;
    found = cutter.bytes.slice(cutter.start, cutter.end);
    ({ position } = cutter);
  };
  await readRecords([file], visit, { ...reading, onChunk: throttled(onProgress) });
  const text = found ? textOf(new StringData(found)) : bytesRead > 0 ? '' : undefined;
  return { text, record: found ?? emptyConfigurationRecord, position, bytesRead };
}

function textOf(record: StringData): string {
  const text = new TextDecoder().decode(record.rawData.subarray(hasLeadingByte(record) ? 1 : 0));
  return text.endsWith('\r\n') ? text : `${text}\r\n`;
}
