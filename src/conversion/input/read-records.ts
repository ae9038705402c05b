import { RecordCutter, soundHeaders } from '../../records';
import type { InputFile } from '../messages';
import { readChunks } from './read-chunks';

export interface Reading {
  readonly signal?: AbortSignal;
  /** Called with all bytes that are read. They are valid only during the call. */
  readonly onBytes?: (bytes: Uint8Array) => void;
  /**
   * Reading continues when this has finished. `fraction` is the part of all files that has been read, from 0 to 1.
   */
  readonly onChunk?: (fraction: number) => Promise<void> | void;
}

/**
 * Calls `visit` with each record of the files, which are read as if they were one. The record is valid only during the
 * call. `idx` counts all records, including damaged ones.
 */
export async function readRecords(
  files: readonly InputFile[],
  visit: (record: RecordCutter, idx: number) => void,
  { signal, onBytes, onChunk = () => {} }: Reading = {},
): Promise<void> {
  const size = files.reduce((sum, file) => sum + file.size, 0);
  const cutter = new RecordCutter(soundHeaders);
  let bytesRead = 0;
  let idx = 0;
  for await (const chunk of readChunks(files, signal)) {
    bytesRead += chunk.length;
    onBytes?.(chunk);
    cutter.add(chunk);
    while (cutter.next()) visit(cutter, idx++);
    if (bytesRead < size) await onChunk(bytesRead / size);
  }
  cutter.finish();
  while (cutter.next()) visit(cutter, idx++);
  await onChunk(1);
}
