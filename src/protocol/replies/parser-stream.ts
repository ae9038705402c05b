import { errorOfKind, type AnswerEndWord } from '../../basics';
import type { ParserStream } from '../types';

const failureKinds: Record<Exclude<AnswerEndWord, 'OK'>, string> = {
  ERROR: 'RefusedError',
  CONFIRM: 'Error',
  'CRITICAL SYSTEM ERROR': 'CriticalSystemError',
};

/** Where a reader of reply bytes puts what it finds. */
interface Reply<Value> {
  /** An absent value is not passed on. */
  emit(value: Value | undefined): void;
  /** `OK` closes the reply, every other token is its failure. */
  end(token: AnswerEndWord): void;
}

/**
 * How long the link may be silent. The limit is looked at once in every period of its own length.
 * Replies in lines have 100 ms more than the limit, and their failure says how long it took.
 */
interface SilenceLimit {
  timeoutMs: number | undefined;
  kind: 'line' | 'byte';
}

/**
 * Makes the two streams of one reply around a function that reads its bytes.
 * The first end counts: whatever comes later is ignored.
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
      // A reader that takes its time is not the instrument's silence.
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
