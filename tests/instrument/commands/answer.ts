import type { AnswerLine } from './command-text';

/** Takes the bytes that follow a command; says when it has them all and gives back those that are not its own. */
export interface Receiver {
  take(bytes: Uint8Array): { done: boolean; rest: Uint8Array };
}

export interface Answer {
  lines?: readonly AnswerLine[];
  /** Bytes in place of lines and end. */
  raw?: Uint8Array;
  /** In place of OK. */
  end?: string;
  /** What happens once the answer is on its way; may write more. */
  then?: (write: (bytes: Uint8Array) => void) => void;
  /** The client now sends bytes, not lines. */
  receiver?: (write: (bytes: Uint8Array) => void) => Receiver;
}

export const OK: Answer = {};
