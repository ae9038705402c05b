import { isCancelled } from '../../basics';
import type { Answer, Order, WorkOptions } from './messages';
import { unpackError } from './packed-error';

type Work = (request: never, options: never) => unknown;
type RequestOf<Served extends Work> = Parameters<Served>[0];
type ResultOf<Served extends Work> = Awaited<ReturnType<Served>>;
type MessageOf<Served extends Work> =
  NonNullable<Parameters<Served>[1]> extends { onMessage?: (message: infer Message) => void }
    ? Message
    : never;

interface CallOptions<Message> extends WorkOptions<Message> {
  /** What of the request moves to the worker instead of being copied. */
  transfer?: Transferable[];
  /**
   * How long a cancelled worker may tidy up before it is ended all the same.
   * 0 for work that leaves nothing behind, or that computes without a pause and so can't hear of the cancel.
   */
  tidyUpLimitMs?: number;
}

/**
 * Calls the plain function that the worker serves, as in `runInWorker<typeof scanFiles>(createScanWorker, files)`.
 * A cancelled call fails with the signal's reason, once the worker has tidied up. The worker ends with the call,
 * however that ends.
 */
export async function runInWorker<Served extends Work>(
  createWorker: () => Worker,
  request: RequestOf<Served>,
  options: CallOptions<MessageOf<Served>> = {},
): Promise<ResultOf<Served>> {
  const { signal, transfer = [], tidyUpLimitMs = 10_000 } = options;
  if (signal?.aborted) throw cancellation(signal);

  const worker = createWorker();
  const tell = (order: Order<RequestOf<Served>>, moved: Transferable[] = []) =>
    worker.postMessage(order, moved);
  let tidyUpLimit: ReturnType<typeof setTimeout> | undefined;
  let cancel = () => {};
  try {
    return await new Promise((resolve, reject) => {
      hear(worker, options, resolve, reject);
      cancel = () => {
        tell({ cancel: true });
        tidyUpLimit = setTimeout(() => reject(cancellation(signal!)), tidyUpLimitMs);
      };
      signal?.addEventListener('abort', cancel);
      tell({ start: request }, transfer);
    });
  } finally {
    worker.terminate();
    signal?.removeEventListener('abort', cancel);
    clearTimeout(tidyUpLimit);
  }
}

/** Passes on what the worker tells, and notices when it will tell nothing more. */
function hear<Result, Message>(
  worker: Worker,
  { onProgress, onMessage, signal }: WorkOptions<Message>,
  resolve: (result: Result) => void,
  reject: (error: unknown) => void,
): void {
  worker.onmessage = ({ data }: MessageEvent<Answer<Result, Message>>) => {
    if ('progress' in data) onProgress?.(data.progress);
    else if ('message' in data) onMessage?.(data.message);
    else if ('aliveLock' in data) {
      void navigator.locks.request(data.aliveLock, () => reject(new Error('The worker ended unexpectedly')));
    } else if ('failure' in data) {
      const error = unpackError(data.failure);
      reject(signal?.aborted && isCancelled(error) ? cancellation(signal) : error);
    } else if (signal?.aborted) reject(cancellation(signal));
    else resolve(data.result);
  };
  worker.onerror = (event) => {
    event.preventDefault(); // told by the call, and not once more as the page's own uncaught error
    reject(new Error(event.message || 'The worker could not be loaded'));
  };
}

/** A reason given as a text would not be known as a cancel. */
function cancellation({ reason }: AbortSignal): Error {
  return reason instanceof Error ? reason : new DOMException(String(reason), 'AbortError');
}
