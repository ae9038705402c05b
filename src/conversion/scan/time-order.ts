import { RecordCutter, soundHeaders } from '../../records';
import { readChunks } from '../input/read-chunks';
import { RecordKinds } from '../input/record-kind';
import type { InputFile } from '../messages';

/**
 * Returns the indexes of the files in the order in which they were recorded, since a file picker can return them in any
 * order. A file without times follows the file before it, because it can be the rest of the same recording.
 */
export async function timeOrder(files: readonly InputFile[], signal?: AbortSignal): Promise<number[]> {
  const indexes = [...files.keys()];
  if (files.length < 2) return indexes;
  const times: number[] = [];
  for (const file of files) times.push((await firstTime(file, signal)) ?? times.at(-1) ?? -Infinity);
  return indexes.sort((a, b) => (times[a] === times[b] ? a - b : times[a] - times[b]));
}

async function firstTime(file: InputFile, signal?: AbortSignal): Promise<number | undefined> {
  const cutter = new RecordCutter(soundHeaders);
  const kinds = new RecordKinds();
  for await (const chunk of readChunks([file], signal)) {
    cutter.add(chunk);
    while (cutter.next()) {
      const kind = cutter.isIntact ? kinds.at(cutter) : undefined;
      const time = kind?.isOfFiles ? kind.time() : undefined;
      if (time !== undefined) return time;
    }
  }
  return undefined;
}
