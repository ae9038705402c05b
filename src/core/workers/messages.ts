import type { PackedError } from './packed-error';

/** Lets the caller follow and cancel work, on the same thread or in a worker. */
export interface WorkOptions<Message> {
  /** From 0 to 1. */
  onProgress?: (fraction: number) => void;
  onMessage?: (message: Message, transfer?: Transferable[]) => void;
  signal?: AbortSignal;
}

/** Messages from the page to the worker. */
export type PageMessage<Request> = { start: Request } | { cancel: true };

/** Messages from the worker to the page. The last two end the call. */
export type WorkerMessage<Result, Message> =
  | { aliveLock: string }
  | { progress: number }
  | { message: Message }
  | { result: Result }
  | { failure: PackedError };
