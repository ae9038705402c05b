import { RecordCutter, soundHeaders } from '../../records';
import type { InputFile } from '../messages';
import { readChunks } from './read-chunks';

export interface Reading {
  readonly signal?: AbortSignal;
  /** Gets all that is read, only for the time of the call. */
  readonly onBytes?: (bytes: Uint8Array) => void;
  /** The next bytes wait for it. `fraction` tells how much of the files has been read. */
  readonly onChunk?: (fraction: number) => Promise<void> | void;
}

/**
 * Shows each record of the files, one file behind the other as if they were one. It lies in the cutter's bytes, and
 * only for the time of the call. `idx` counts them all, the damaged ones too.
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
