import type { WorkerMessage, PageMessage, WorkOptions } from './messages';
import { packError } from './packed-error';

/**
 * Lets this worker run one function for the page, which terminates the worker when it has the result. `transferOf`
 * lists the parts of the result that are moved to the page instead of being copied.
 */
export function serveWorker<Request, Result, Message>(
  work: (request: Request, options: Required<WorkOptions<Message>>) => Result | Promise<Result>,
  transferOf: (result: Result) => Transferable[] = () => [],
): void {
  const send = (message: WorkerMessage<Result, Message>, transfer: Transferable[] = []) =>
    postMessage(message, { transfer });
  const canceller = new AbortController();
  const options = {
    onProgress: (progress: number) => send({ progress }),
    onMessage: (message: Message, transfer?: Transferable[]) => send({ message }, transfer),
    signal: canceller.signal,
  };

  async function start(request: Request): Promise<void> {
    try {
      await holdAliveLock((aliveLock) => send({ aliveLock }));
      options.signal.throwIfAborted(); // work that starts after the cancel would never notice it
      const result = await work(request, options);
      send({ result }, transferOf(result));
    } catch (error) {
      send({ failure: packError(error) });
    }
  }

  addEventListener('message', ({ data }: MessageEvent<PageMessage<Request>>) => {
    if ('cancel' in data) canceller.abort();
    else void start(data.start);
  });
}

/** There is no event for the end of a worker. Instead, the worker holds a lock, which is released when the worker ends. */
function holdAliveLock(sendName: (name: string) => void): Promise<void> {
  const name = `worker ${crypto.randomUUID()}`;
  return new Promise((resolve, reject) => {
    const hold = () => {
      sendName(name);
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request(name, hold).catch(reject);
  });
}
