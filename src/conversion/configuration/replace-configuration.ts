import type { RecordCutter } from '../../records';
import { GatheredOutput } from '../gathered-output';
import { readRecords } from '../input/read-records';
import type { ConversionOptions, InputFile, OutputFile } from '../messages';
import { throttled } from '../throttled';

interface ReplacementRequest {
  readonly file: InputFile;
  /** The new configuration record. */
  readonly record: Uint8Array;
  /** Where the record begins whose place it takes; nothing where the file has no configuration. */
  readonly position: number | undefined;
  readonly output: OutputFile;
}

/**
 * Writes the new configuration and then every other record as it is. What was written stays, also when this fails
 * or is cancelled.
 */
export async function replaceConfiguration(
  { file, record, position, output }: ReplacementRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<void> {
  const stream = await output.createWritable();
  try {
    const gathered = new GatheredOutput(stream);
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
    await stream.close().catch(() => {}); // the first error tells more
    throw error;
  }
  await stream.close();
}

/**
 * A damaged record can reach into the next ones. The bytes that they share are written once, and those that it shares
 * with the configuration not at all.
 */
function copyOthers(output: GatheredOutput, replaced = -1): (record: RecordCutter) => void {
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
