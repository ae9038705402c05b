import { TooManyFields, writeCsv, writeZip } from './csv';
import type { Converter } from './converter';
import { writeMatlab } from './matlab';
import type { ConversionOptions, ConversionRequest } from './messages';
import { SteadyOutput } from './steady-output';
import { throttled } from './throttled';

const converters: Readonly<Record<ConversionRequest['cfg']['outputFormat'], Converter>> = {
  CSV: writeCsv,
  Zip: writeZip,
  Matlab: writeMatlab,
};

/**
 * Writes what is wanted of the recordings into the output. It ends when the output is closed. A cancel fails with the
 * signal's reason and leaves what stood in the file before; after any other failure the file is closed as it is.
 */
export async function convert(request: ConversionRequest, options: ConversionOptions = {}): Promise<void> {
  try {
    await convertOnce(request, options);
  } catch (error) {
    if (!(error instanceof TooManyFields)) throw error;
    // Equally long records can still hold lists of different length.
    await convertOnce({ ...request, idsOfDifferentLength: allIds }, options);
  }
}

const allIds = Array.from({ length: 256 }, (_, id) => id);

async function convertOnce(request: ConversionRequest, options: ConversionOptions): Promise<void> {
  const { onProgress, onMessage, signal } = options;
  signal?.throwIfAborted();
  const output = await request.output.createWritable();
  try {
    const steady = new SteadyOutput(output, signal);
    await converters[request.cfg.outputFormat](request, steady, {
      signal,
      onProgress: throttled(onProgress),
      onSaving: () => onMessage?.({ type: 'state', data: 'saving' }),
    });
    await steady.flush();
    signal?.throwIfAborted();
  } catch (error) {
    const isUseless = signal?.aborted || error instanceof TooManyFields;
    await (isUseless ? output.abort() : output.close()).catch(() => {}); // the first error tells more
    throw error;
  }
  await output.close();
}
