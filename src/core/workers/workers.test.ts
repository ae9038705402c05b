import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isCancelled, isErrorOfKind } from '../../basics';
import { runInWorker, serveWorker } from '.';

type Served = Parameters<typeof serveWorker>[0];
type Listener = (event: { data: unknown }) => void;

let ended: number;

beforeEach(() => {
  ended = 0;
  // Whoever asks first keeps the lock for ever: no worker seems to have died.
  const held = new Set<string>();
  const request = async (name: string, use: () => unknown) => {
    if (held.has(name)) return;
    held.add(name);
    await new Promise(setImmediate);
    await use();
  };
  vi.stubGlobal('navigator', { locks: { request } });
});
afterEach(() => vi.unstubAllGlobals());

/** Stands for a worker, on this thread: messages arrive later and as copies, and none after the end. */
function workerServing(work: unknown, transferOf?: (result: never) => Transferable[]): () => Worker {
  return () => {
    let isAlive = true;
    const worker = { onmessage: (_event: { data: unknown }) => {} };
    let listener: Listener = () => {};
    const deliver = (data: unknown, transfer: Transferable[], receive: Listener) => {
      const copy = structuredClone(data, { transfer });
      setImmediate(() => isAlive && receive({ data: copy }));
    };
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

test('gives the result, with progress and messages on the way and nothing after it', async () => {
  async function count(samples: Float64Array, { onProgress, onMessage }: Options<{ type: 'state' }>) {
    onProgress(0.5);
    onMessage({ type: 'state' });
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
  await new Promise(setImmediate);
  await new Promise(setImmediate);
  expect(heard).toEqual([0.5, 'state']);
  expect(ended).toBe(1);
});

test('an error keeps its kind, its text, its stack and its causes', async () => {
  function fail() {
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
  const call = runInWorker<typeof giveFunction>(workerServing(giveFunction), undefined as never);
  await expect(call).rejects.toMatchObject({ name: 'DataCloneError' });
});

/** Writes until it is cancelled, and then takes a while to remove what it wrote. */
function writeEndlessly(ending: () => unknown) {
  return (_name: string, { onMessage, signal }: Options<string>) => {
    onMessage('writing');
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () =>
        setImmediate(() => {
          onMessage('removed');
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

test.each([
  ['stops with the cancel', () => AbortSignal.abort().throwIfAborted(), 'AbortError'],
  ['ends as if nothing had happened', () => 'result', 'AbortError'],
  [
    'cannot tidy up',
    () => {
      throw new RangeError('The disk is gone');
    },
    'RangeError',
  ],
])('a cancelled worker that %s ends only then', async (_what, ending, kind) => {
  const work = writeEndlessly(ending);
  const canceller = new AbortController();
  const heard: string[] = [];
  const call = runInWorker<typeof work>(workerServing(work), 'file', {
    signal: canceller.signal,
    onMessage(message) {
      heard.push(message);
      expect(ended).toBe(0);
      canceller.abort('User cancelled read');
    },
  });
  await expect(call).rejects.toMatchObject({ name: kind });
  expect(heard).toEqual(['writing', 'removed']);
  expect(ended).toBe(1);
});

test('work that is cancelled before it began does not begin', async () => {
  const work = writeEndlessly(() => 'result');
  const canceller = new AbortController();
  const heard: string[] = [];
  const call = runInWorker<typeof work>(workerServing(work), 'file', {
    signal: canceller.signal,
    onMessage: (message) => heard.push(message),
  });
  canceller.abort();
  expect(isCancelled(await call.catch((error) => error))).toBe(true);
  expect(heard).toEqual([]);
});

test('a cancelled worker that never stops is ended all the same', async () => {
  const compute = (_data: string, { onMessage }: Options<string>) => {
    onMessage('computing');
    return new Promise(() => {});
  };
  const canceller = new AbortController();
  const call = runInWorker<typeof compute>(workerServing(compute), 'data', {
    signal: canceller.signal,
    onMessage: () => canceller.abort(),
    tidyUpLimitMs: 0,
  });
  expect(isCancelled(await call.catch((error) => error))).toBe(true);
  expect(ended).toBe(1);
});
