import { BufferedOutput } from '../buffered-output';
import { readChunks } from '../input/read-chunks';
import type { ConversionOptions, InputFile, OutputFile } from '../messages';
import { throttled } from '../throttled';
import { PackedRecords, type PackedEnding } from './packed-records';

interface DebugConversionRequest {
  readonly file: InputFile;
  readonly output: OutputFile;
}

export interface DebugConversionResult {
  readonly records: number;
  /** Length of the input up to the end of the last converted record. */
  readonly bytesHandled: number;
  readonly ending: PackedEnding;
  /** Nothing was written, not even a configuration. */
  readonly isOutputEmpty: boolean;
}

/** Reported while the conversion is running. */
type DebugConversionMessage = 'configuration missing';

interface DebugConversionOptions extends Pick<ConversionOptions, 'onProgress' | 'signal'> {
  readonly onMessage?: (message: DebugConversionMessage) => void;
}

/**
 * Extracts the records of a debug recording. The file keeps what has been written, even if this fails or is canceled.
 */
export async function convertDebugRecording(
  { file, output }: DebugConversionRequest,
  { onProgress, onMessage, signal }: DebugConversionOptions = {},
): Promise<DebugConversionResult> {
  const stream = await output.createWritable();
  try {
    const gathered = new BufferedOutput(stream);
    const report = throttled(onProgress);
    let isOutputEmpty = true;
    const packed = new PackedRecords({
      onRecord(record) {
        isOutputEmpty = false;
        gathered.add(record);
      },
      onConfigurationMissing: () => onMessage?.('configuration missing'),
    });
    let bytesRead = 0;
    for await (const chunk of readChunks([file], signal)) {
      bytesRead += chunk.length;
      packed.add(chunk);
      await gathered.flush();
      if (packed.isDamaged) break;
      report(bytesRead / file.size);
    }
    await gathered.flush(0);
    const { records, bytesHandled } = packed;
    const result = { records, bytesHandled, ending: packed.finish(), isOutputEmpty };
    await stream.close();
    return result;
  } catch (error) {
    await stream.close().catch(() => {}); // the first error is the useful one
    throw error;
  }
}
