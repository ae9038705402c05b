import type { OutputFile } from '../../conversion/page-side';
import { openFile, serveWorker, type WorkOptions } from '../../core/workers';

/** Makes this worker serve one kind of conversion, whose output is a file that the user has chosen. */
export function serveConversion<Request extends { readonly output: OutputFile }, Result, Message>(
  convert: (request: Request, options: Required<WorkOptions<Message>>) => Promise<Result>,
): void {
  serveWorker<Request & { readonly output: FileSystemFileHandle }, Result, Message>((request, options) =>
    convert({ ...request, output: { createWritable: () => openFile(request.output) } }, options),
  );
}
