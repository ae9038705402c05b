import { TooManyFields, csvConverter, csvZipConverter } from './csv';
import type { Converter } from './converter';
import { matlabConverter } from './matlab';
import type { ConversionOptions, ConversionRequest } from './messages';
import { ChunkedOutput } from './chunked-output';
import { throttled } from './throttled';

const converters: Readonly<Record<ConversionRequest['cfg']['outputFormat'], Converter>> = {
  CSV: csvConverter,
  Zip: csvZipConverter,
  Matlab: matlabConverter,
};

/**
 * Converts the selected records and closes the output. A canceled conversion fails with the reason of the signal and
 * leaves the file as it was before. After any other failure, the file keeps what has been written.
 */
export async function convert(request: ConversionRequest, options: ConversionOptions = {}): Promise<void> {
  try {
    await convertOnce(request, options);
  } catch (error) {
    if (!(error instanceof TooManyFields)) throw error;
    // Records of the same length can still contain lists of different lengths.
    await convertOnce({ ...request, idsOfDifferentLength: allIds }, options);
  }
}

const allIds = Array.from({ length: 256 }, (_, id) => id);

async function convertOnce(request: ConversionRequest, options: ConversionOptions): Promise<void> {
  const { onProgress, onMessage, signal } = options;
  signal?.throwIfAborted();
  const output = await request.output.createWritable();
  try {
    const steady = new ChunkedOutput(output, signal);
    await converters[request.cfg.outputFormat](request, steady, {
      signal,
      onProgress: throttled(onProgress),
      onSaving: () => onMessage?.({ type: 'state', data: 'saving' }),
    });
    await steady.flush();
    signal?.throwIfAborted();
  } catch (error) {
    const isUseless = signal?.aborted || error instanceof TooManyFields;
    await (isUseless ? output.abort() : output.close()).catch(() => {}); // the first error is the useful one
    throw error;
  }
  await output.close();
}
