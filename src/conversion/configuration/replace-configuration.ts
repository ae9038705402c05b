import type { RecordCutter } from '../../records';
import { GatheredOutput } from '../gathered-output';
import { readRecords } from '../input/read-records';
import type { ConversionOptions, InputFile, OutputFile } from '../messages';
import { throttled } from '../throttled';
import { isConfiguration } from './read-configuration';

interface ReplacementRequest {
  readonly file: InputFile;
  /** The new configuration record. */
  readonly record: Uint8Array;
  readonly output: OutputFile;
}

/**
 * Writes the new configuration and then every other record as it is. What was written stays, also when this fails
 * or is cancelled.
 */
export async function replaceConfiguration(
  { file, record, output }: ReplacementRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<void> {
  const stream = await output.createWritable();
  try {
    const gathered = new GatheredOutput(stream);
    const report = throttled(onProgress);
    gathered.add(record);
    await gathered.flush(0);
    await readRecords([file], copyOthers(gathered), {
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

/** A damaged record can reach into the next ones. The bytes that they share are written once. */
function copyOthers(output: GatheredOutput): (record: RecordCutter) => void {
  let hasConfiguration = false;
  let copiedTo = 0;
  return (cutter) => {
    if (!hasConfiguration && isConfiguration(cutter)) {
      hasConfiguration = true;
      return;
    }
    const { bytes, start, end, position, isWhole } = cutter;
    const shared = Math.max(copiedTo - position, 0);
    if (!isWhole || start + shared >= end) return;
    output.add(bytes.subarray(start + shared, end));
    copiedTo = position + end - start;
  };
}
