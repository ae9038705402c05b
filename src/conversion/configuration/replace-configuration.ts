import type { RecordCutter } from '../../records';
import { BufferedOutput } from '../buffered-output';
import { readRecords } from '../input/read-records';
import type { ConversionOptions, InputFile, OutputFile } from '../messages';
import { throttled } from '../throttled';

interface ReplacementRequest {
  readonly file: InputFile;
  /** The new configuration record. */
  readonly record: Uint8Array;
  /** Position of the old configuration record, or undefined if the file has none. */
  readonly position: number | undefined;
  readonly output: OutputFile;
}

/**
 * Writes the new configuration, then all other records unchanged. The file keeps what has been written, even if this
 * fails or is canceled.
 */
export async function replaceConfiguration(
  { file, record, position, output }: ReplacementRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<void> {
  const stream = await output.createWritable();
  try {
    const gathered = new BufferedOutput(stream);
    const report = throttled(onProgress);
    gathered.add(record);
    await gathered.flush(0);
    await readRecords([file], copyOthers(gathered, position), {
      signal,
      async onChunk(fraction) {
        await gathered.flush();
        report(fraction);
      },
    });
    await gathered.flush(0);
  } catch (error) {
    await stream.close().catch(() => {}); // the first error is the useful one
    throw error;
  }
  await stream.close();
}

/**
 * A damaged record can overlap the records after it. Shared bytes are written once, or not at all if they belong to
 * the old configuration.
 */
function copyOthers(output: BufferedOutput, replaced = -1): (record: RecordCutter) => void {
  let copiedTo = 0;
  return ({ bytes, start, end, position, isWhole }) => {
    if (!isWhole || position === replaced) return;
    const length = position < replaced ? Math.min(end - start, replaced - position) : end - start;
    const shared = Math.max(copiedTo - position, 0);
    if (shared >= length) return;
    output.add(bytes.subarray(start + shared, start + length));
    copiedTo = position + length;
  };
}
