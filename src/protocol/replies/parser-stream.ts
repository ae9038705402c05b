import { errorOfKind, type AnswerEndWord } from '../../basics';
import type { ParserStream } from '../types';

const failureKinds: Record<Exclude<AnswerEndWord, 'OK'>, string> = {
  ERROR: 'RefusedError',
  CONFIRM: 'Error',
  'CRITICAL SYSTEM ERROR': 'CriticalSystemError',
};

/** Receives the values and the end of a reply. */
interface Reply<Value> {
  /** Ignores undefined. */
  emit(value: Value | undefined): void;
  /** With `OK`, the reply ends successfully. With any other word, it fails. */
  end(token: AnswerEndWord): void;
}

/**
 * Maximum time without data. The time is checked at intervals of `timeoutMs`. Replies in lines have 100 ms more, and
 * their error message contains the actual time.
 */
interface SilenceLimit {
  timeoutMs: number | undefined;
  kind: 'line' | 'byte';
}

/**
 * Creates the two streams of one reply for a function that reads its bytes. Everything after the end of the reply is
 * ignored.
 */
export function createParserStream<Value>(
  connect: (reply: Reply<Value>) => (bytes: Uint8Array) => void,
  silence: SilenceLimit,
): ParserStream<Value> {
  let values!: ReadableStreamDefaultController<Value>;
  let ended = false;
  let resumeWriting = () => {};
  const watch = watchSilence(silence, (failure) => fail(failure));

  const finish = (settle: () => void) => {
    if (ended) return;
    ended = true;
    watch.stop();
    settle();
    resumeWriting();
  };
  const fail = (failure: unknown) => finish(() => values.error(failure));

  const addBytes = connect({
    emit: (value) => {
      if (!ended && value !== undefined) values.enqueue(value);
    },
    end: (token) =>
      token === 'OK' ? finish(() => values.close()) : fail(errorOfKind(failureKinds[token], token)),
  });

  const readable = new ReadableStream<Value>({
    start: (controller) => {
      values = controller;
    },
    pull: () => resumeWriting(),
    cancel: () => finish(() => {}),
  });

  const writable = new WritableStream<Uint8Array>({
    start: ({ signal }) => {
      signal.addEventListener('abort', () => fail(signal.reason));
    },
    write: async (bytes) => {
      if (ended) return;
      try {
        addBytes(bytes);
      } catch (failure) {
        fail(failure);
        throw failure;
      }
      // Time that the reader of the values needs does not count as time without data.
      watch.pause();
      while (!ended && (values.desiredSize ?? 0) <= 0) {
        await new Promise<void>((resolve) => (resumeWriting = resolve));
      }
      watch.restart();
    },
    close: () => fail(new Error('The connection closed before the reply was complete')),
  });

  return { readable, writable };
}

function watchSilence({ timeoutMs, kind }: SilenceLimit, onSilence: (failure: Error) => void) {
  let heardAt = performance.now();
  const look = (limitMs: number) => {
    const silentMs = performance.now() - heardAt;
    if (kind === 'byte' && silentMs > limitMs) onSilence(errorOfKind('TimeoutError', 'TIMEOUT'));
    if (kind === 'line' && silentMs > limitMs + 100) {
      const text = `TIMEOUT. It was set to ${limitMs}ms (actual was ${Math.round(silentMs)}ms).`;
      onSilence(errorOfKind('TimeoutError', text));
    }
  };
  const timer = timeoutMs === undefined ? undefined : setInterval(() => look(timeoutMs), timeoutMs);
  return {
    pause: () => (heardAt = Infinity),
    restart: () => (heardAt = performance.now()),
    stop: () => clearInterval(timer),
  };
}
