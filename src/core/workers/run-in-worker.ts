import { isCancelled } from '../../basics';
import type { WorkerMessage, PageMessage, WorkOptions } from './messages';
import { unpackError } from './packed-error';

type Work = (request: never, options: never) => unknown;
type RequestOf<Served extends Work> = Parameters<Served>[0];
type ResultOf<Served extends Work> = Awaited<ReturnType<Served>>;
type MessageOf<Served extends Work> =
  NonNullable<Parameters<Served>[1]> extends { onMessage?: (message: infer Message) => void }
    ? Message
    : never;

interface CallOptions<Message> extends WorkOptions<Message> {
  /** Parts of the request that are moved to the worker instead of being copied. */
  transfer?: Transferable[];
  /**
   * Time that a canceled worker has to clean up before it is terminated. Use 0 for work that needs no cleaning up, or
   * that never pauses and so can't receive the cancel message.
   */
  tidyUpLimitMs?: number;
}

/**
 * Calls the function that the worker serves, as in `runInWorker<typeof scanFiles>(createScanWorker, files)`. A
 * canceled call fails with the reason of the signal after the worker has cleaned up. The worker is always terminated
 * at the end.
 */
export async function runInWorker<Served extends Work>(
  createWorker: () => Worker,
  request: RequestOf<Served>,
  options: CallOptions<MessageOf<Served>> = {},
): Promise<ResultOf<Served>> {
  const { signal, transfer = [], tidyUpLimitMs = 10_000 } = options;
  if (signal?.aborted) throw cancellation(signal);

  const worker = createWorker();
  const send = (message: PageMessage<RequestOf<Served>>, moved: Transferable[] = []) =>
    worker.postMessage(message, moved);
  let tidyUpLimit: ReturnType<typeof setTimeout> | undefined;
  let cancel = () => {};
  try {
    return await new Promise((resolve, reject) => {
      observeWorker(worker, options, resolve, reject);
      cancel = () => {
        send({ cancel: true });
        tidyUpLimit = setTimeout(() => reject(cancellation(signal!)), tidyUpLimitMs);
      };
      signal?.addEventListener('abort', cancel);
      send({ start: request }, transfer);
    });
  } finally {
    worker.terminate();
    signal?.removeEventListener('abort', cancel);
    clearTimeout(tidyUpLimit);
  }
}

/** Passes on the messages of the worker, and fails if the worker ends without a result. */
function observeWorker<Result, Message>(
  worker: Worker,
  { onProgress, onMessage, signal }: WorkOptions<Message>,
  resolve: (result: Result) => void,
  reject: (error: unknown) => void,
): void {
  worker.onmessage = ({ data }: MessageEvent<WorkerMessage<Result, Message>>) => {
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
    event.preventDefault(); // the call reports the error, so it must not count as an uncaught error of the page too
    reject(new Error(event.message || 'The worker could not be loaded'));
  };
}

/** If the reason is a text, it is turned into an error that `isCancelled` recognizes. */
function cancellation({ reason }: AbortSignal): Error {
  return reason instanceof Error ? reason : new DOMException(String(reason), 'AbortError');
}
