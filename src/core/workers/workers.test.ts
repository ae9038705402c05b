/*
 * Runs both ends of a worker call on one thread and checks results, errors and cancellation.
 * `workerServing` replaces the browser's worker, and stubbed globals carry messages and locks
 * between `runInWorker` and `serveWorker`. Each delivery takes a turn of the event loop, so the
 * tests can cancel between messages, and `ended` counts how often a worker was terminated.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isCancelled, isErrorOfKind } from '../../basics';
import { runInWorker, serveWorker } from '.';

type Served = Parameters<typeof serveWorker>[0];
type Listener = (event: { data: unknown }) => void;

let ended: number;

beforeEach(() => {
  ended = 0;
  // The first caller keeps each lock forever, so that no worker seems to have ended.
  const held = new Set<string>();
  const request = async (name: string, use: () => unknown) => {
    // The page asks for the lock after the worker. Its callback would fail the call, so it must
    // not run here.
    if (held.has(name)) return;
    held.add(name);
    // The lock is not granted at once, which leaves time for a cancel message to arrive before the
    // work starts.
    await new Promise(setImmediate);
    await use();
  };
  vi.stubGlobal('navigator', { locks: { request } });
});
afterEach(() => vi.unstubAllGlobals());

/** Replaces a worker on this thread. Messages arrive later, as copies, and never after the end. */
function workerServing(work: unknown, transferOf?: (result: never) => Transferable[]): () => Worker {
  return () => {
    let isAlive = true;
    const worker = { onmessage: (_event: { data: unknown }) => {} };
    let listener: Listener = () => {};
    const deliver = (data: unknown, transfer: Transferable[], receive: Listener) => {
      // Like a real `postMessage`, this empties moved buffers and throws at once if the data
      // contains a function.
      const copy = structuredClone(data, { transfer });
      // `isAlive` is checked on arrival, so messages that are under way when the worker ends are
      // dropped.
      setImmediate(() => isAlive && receive({ data: copy }));
    };
    // Both globals must be in place before `serveWorker` runs, because it adds its listener
    // immediately.
    vi.stubGlobal('addEventListener', (_type: string, added: Listener) => (listener = added));
    vi.stubGlobal('postMessage', (data: unknown, { transfer }: { transfer: Transferable[] }) =>
      deliver(data, transfer, (event) => worker.onmessage(event)),
    );
    serveWorker(work as Served, transferOf as never);
    return Object.assign(worker, {
      postMessage: (data: unknown, transfer: Transferable[]) => deliver(data, transfer, listener),
      terminate() {
        isAlive = false;
        ended += 1;
      },
    }) as unknown as Worker;
  };
}

interface Options<Message> {
  onProgress: (fraction: number) => void;
  onMessage: (message: Message) => void;
  signal: AbortSignal;
}

test('returns the result after progress and messages, and nothing arrives later', async () => {
  async function count(samples: Float64Array, { onProgress, onMessage }: Options<{ type: 'state' }>) {
    onProgress(0.5);
    onMessage({ type: 'state' });
    // This is sent so late that the result arrives first and ends the worker.
    setImmediate(() => onProgress(1));
    return { doubled: samples.map((value) => 2 * value) };
  }
  const samples = new Float64Array([1, 2]);
  const heard: unknown[] = [];
  const call = runInWorker<typeof count>(
    workerServing(count, ({ doubled }: { doubled: Float64Array }) => [doubled.buffer as ArrayBuffer]),
    samples,
    {
      transfer: [samples.buffer],
      onProgress: (fraction) => heard.push(fraction),
      onMessage: ({ type }) => heard.push(type),
    },
  );
  expect(samples).toHaveLength(0); // moved, not copied
  expect(await call).toEqual({ doubled: new Float64Array([2, 4]) });
  // Gives the late progress message time to arrive, if it were still delivered.
  await new Promise(setImmediate);
  await new Promise(setImmediate);
  expect(heard).toEqual([0.5, 'state']);
  expect(ended).toBe(1);
});

test('an error keeps its name, text, stack and causes', async () => {
  function fail() {
    // The browser doesn't know this name and could lose it in a copy. The inner cause is a text,
    // which comes back as an error with that message.
    const late = Object.assign(new Error('No answer'), { name: 'TimeoutError', cause: 'a cable' });
    throw new TypeError('Cannot read', { cause: late });
  }
  const error = await runInWorker<typeof fail>(workerServing(fail), undefined as never).catch((e) => e);
  expect(error).toMatchObject({ name: 'TypeError', message: 'Cannot read', cause: { message: 'No answer' } });
  expect(error.stack).toContain('workers.test.ts');
  expect(error.cause.cause.message).toBe('a cable');
  expect(isErrorOfKind(error, 'TimeoutError')).toBe(true);
  expect(ended).toBe(1);
});

test('a result that cannot be copied fails the call', async () => {
  const giveFunction = () => () => {};
  // Sending the function throws inside the worker, which then sends that error as the failure.
  // Otherwise the call would wait forever.
  const call = runInWorker<typeof giveFunction>(workerServing(giveFunction), undefined as never);
  await expect(call).rejects.toMatchObject({ name: 'DataCloneError' });
});

/** Writes until it is canceled, and then needs some time to remove what it has written. */
function writeEndlessly(ending: () => unknown) {
  return (_name: string, { onMessage, signal }: Options<string>) => {
    onMessage('writing');
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () =>
        setImmediate(() => {
          onMessage('removed');
          // An error thrown in this late callback would not reach the promise by itself.
          try {
            resolve(ending());
          } catch (error) {
            reject(error);
          }
        }),
      );
    });
  };
}

// After a cancel, a result is dropped and the call fails with the reason of the signal. A failure
// that is no cancellation is passed on instead, so a failed cleanup is not hidden.
test.each([
  ['stops immediately', () => AbortSignal.abort().throwIfAborted(), 'AbortError'],
  ['returns a result anyway', () => 'result', 'AbortError'],
  [
    'cannot clean up',
    () => {
      throw new RangeError('The disk is gone');
    },
    'RangeError',
  ],
])('a canceled worker that %s ends only afterwards', async (_what, ending, kind) => {
  const work = writeEndlessly(ending);
  const canceller = new AbortController();
  const heard: string[] = [];
  const call = runInWorker<typeof work>(workerServing(work), 'file', {
    signal: canceller.signal,
    onMessage(message) {
      heard.push(message);
      expect(ended).toBe(0);
      // Both messages get here, but aborting a second time has no effect. The reason is a text,
      // which the call turns into an `AbortError`.
      canceller.abort('User cancelled read');
    },
  });
  await expect(call).rejects.toMatchObject({ name: kind });
  expect(heard).toEqual(['writing', 'removed']);
  expect(ended).toBe(1);
});

test('work that is canceled before its start does not start', async () => {
  const work = writeEndlessly(() => 'result');
  const canceller = new AbortController();
  const heard: string[] = [];
  const call = runInWorker<typeof work>(workerServing(work), 'file', {
    signal: canceller.signal,
    onMessage: (message) => heard.push(message),
  });
  // The start message is still under way, so the cancel arrives while the worker waits for its
  // lock.
  canceller.abort();
  expect(isCancelled(await call.catch((error) => error))).toBe(true);
  expect(heard).toEqual([]);
});

test('a canceled worker that never stops is terminated', async () => {
  const compute = (_data: string, { onMessage }: Options<string>) => {
    onMessage('computing');
    return new Promise(() => {});
  };
  const canceller = new AbortController();
  const call = runInWorker<typeof compute>(workerServing(compute), 'data', {
    signal: canceller.signal,
    // The work never reacts to the signal, so only the time limit of 0 ms can end the call.
    onMessage: () => canceller.abort(),
    tidyUpLimitMs: 0,
  });
  expect(isCancelled(await call.catch((error) => error))).toBe(true);
  expect(ended).toBe(1);
});
