import type { PackedError } from './packed-error';

/** How a caller follows and stops some work, on its own thread or in a worker. */
export interface WorkOptions<Message> {
  /** From 0 to 1. */
  onProgress?: (fraction: number) => void;
  onMessage?: (message: Message, transfer?: Transferable[]) => void;
  signal?: AbortSignal;
}

/** What the page tells the worker. */
export type Order<Request> = { start: Request } | { cancel: true };

/** What the worker tells the page. The last two end the call. */
export type Answer<Result, Message> =
  | { aliveLock: string }
  | { progress: number }
  | { message: Message }
  | { result: Result }
  | { failure: PackedError };
