// The workers of the benchmark `conversion-browser`.
import { convert, scan, type ConversionOptions, type ConversionRequest } from '../../../src/conversion';
import { readChunks } from '../../../src/conversion/input/read-chunks';
import { serveWorker } from '../../../src/core/workers';
import { calcCheckSum } from '../../../src/records/checksum';

/**
 * `kind` decides which other fields exist: reading and scanning need only files, converting needs
 * a whole request.
 */
export type Task =
  | { readonly kind: 'read' | 'scan'; readonly files: readonly File[] }
  | { readonly kind: 'convert'; readonly request: ConversionRequest };

/**
 * A `read` task computes a checksum of each chunk and drops the result. It does not use `options`,
 * so it reports no progress.
 */
export async function work(task: Task, options: ConversionOptions): Promise<void> {
  if (task.kind === 'convert') await convert(task.request, options);
  else if (task.kind === 'scan') await scan(task, options);
  else for await (const chunk of readChunks(task.files)) calcCheckSum(chunk, 0, chunk.length);
}

serveWorker(work);
