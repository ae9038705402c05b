import type { AnswerLine } from './command-text';

/** Receives the bytes that follow a command. Returns whether all of them have arrived, and any bytes after them. */
export interface Receiver {
  take(bytes: Uint8Array): { done: boolean; rest: Uint8Array };
}

export interface Answer {
  lines?: readonly AnswerLine[];
  /** Sent instead of the lines and the end. */
  raw?: Uint8Array;
  /** Sent instead of OK. */
  end?: string;
  /** Called after the answer was sent. Can send more. */
  then?: (write: (bytes: Uint8Array) => void) => void;
  /** Set if the client now sends bytes instead of lines. */
  receiver?: (write: (bytes: Uint8Array) => void) => Receiver;
}

export const OK: Answer = {};
