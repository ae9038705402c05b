import type { Answer, Order, WorkOptions } from './messages';
import { packError } from './packed-error';

/**
 * Makes a plain function the one task of this worker. The page ends the worker when it has the answer.
 * `transferOf` lists what of the result moves to the page instead of being copied.
 */
export function serveWorker<Request, Result, Message>(
  work: (request: Request, options: Required<WorkOptions<Message>>) => Result | Promise<Result>,
  transferOf: (result: Result) => Transferable[] = () => [],
): void {
  const tell = (answer: Answer<Result, Message>, transfer: Transferable[] = []) =>
    postMessage(answer, { transfer });
  const canceller = new AbortController();
  const options = {
    onProgress: (progress: number) => tell({ progress }),
    onMessage: (message: Message, transfer?: Transferable[]) => tell({ message }, transfer),
    signal: canceller.signal,
  };

  async function start(request: Request): Promise<void> {
    try {
      await holdAliveLock((aliveLock) => tell({ aliveLock }));
      options.signal.throwIfAborted(); // work that begins after the cancel would wait for it in vain
      const result = await work(request, options);
      tell({ result }, transferOf(result));
    } catch (error) {
      tell({ failure: packError(error) });
    }
  }

  addEventListener('message', ({ data }: MessageEvent<Order<Request>>) => {
    if ('cancel' in data) canceller.abort();
    else void start(data.start);
  });
}

/** No event tells the page that a worker is gone, but a lock that the worker held becomes free. */
function holdAliveLock(tellName: (name: string) => void): Promise<void> {
  const name = `worker ${crypto.randomUUID()}`;
  return new Promise((resolve, reject) => {
    const hold = () => {
      tellName(name);
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request(name, hold).catch(reject);
  });
}
