import { Mutex, type MutexInterface } from 'async-mutex';
import { shallowRef, type Ref } from 'vue';
import type { Bytes, CopyReader, MainWriter } from '../types';
import { notConnectedError } from '../errors';
import { CopyStreams, PUBLISH_INTERVAL_MS } from './copy-streams';

export interface LockedWriter extends MainWriter {
  /** @param echo replaces the bytes in the echo copies if the bytes contain a secret. If it is empty, nothing is copied. */
  write(bytes: Uint8Array, lockId?: number, echo?: Uint8Array): Promise<void>;
  /** Returns a copy of everything that is written from now on. */
  getEchoWriter(strategy?: QueuingStrategy<Bytes>): CopyReader;
  /** Releases the link's stream without closing it, and ends all echo copies. */
  dispose(): void;
  readonly bytesWritten: Readonly<Ref<number>>;
}

/**
 * The only writer of a link. Code that needs an answer holds the lock from the write to the end of the reply.
 * @param onWrite called before each write, since the answer can arrive before the write is confirmed
 */
export function createLockedWriter(
  getSink: () => WritableStream<Uint8Array>,
  onWrite?: (bytes: Uint8Array) => void,
): LockedWriter {
  const echoes = new CopyStreams('Echo read stream');
  const lock = new Mutex();
  let release: MutexInterface.Releaser | undefined;
  let lockId = 0;
  let sink: WritableStreamDefaultWriter<Uint8Array> | undefined = getSink().getWriter();

  const pending = new Set<(reason: Error) => void>();

  /** Doesn't wait for a write whose link was closed, since that write may never end. */
  async function writeUnlessClosed(to: WritableStreamDefaultWriter<Uint8Array>, bytes: Uint8Array) {
    let giveUp: (reason: Error) => void;
    const closed = new Promise<never>((_resolve, reject) => {
      giveUp = reject;
      pending.add(reject);
    });
    try {
      await Promise.race([to.write(bytes), closed]);
    } finally {
      pending.delete(giveUp!);
    }
  }

  let written = 0;
  const bytesWritten = shallowRef(0);
  const publishing = setInterval(() => {
    bytesWritten.value = written;
  }, PUBLISH_INTERVAL_MS);

  return {
    async acquireLock() {
      const unlock = await lock.acquire();
      if (!sink) {
        unlock();
        throw notConnectedError();
      }
      release = unlock;
      return ++lockId;
    },
    releaseLock(id) {
      if (id !== lockId) throw new Error(`The writer is locked by ${lockId}`);
      if (!release) throw new Error('The writer is not locked');
      const unlock = release;
      release = undefined;
      unlock();
      return true;
    },
    async write(bytes, id, echo = bytes) {
      if (!sink) throw notConnectedError('Writer not defined, or streams not started');
      if (lock.isLocked() && id !== lockId) throw new Error(`The writer is locked by ${lockId}`);
      written += bytes.byteLength;
      onWrite?.(bytes);
      const writing = writeUnlessClosed(sink, bytes);
      // Not after the write: the answer can arrive before the write is confirmed. The command log would show it before its
      // command, and would not know whether it contains a password.
      if (echo.length > 0) echoes.deliver(echo as Bytes);
      await writing;
    },
    getEchoWriter: (strategy) => echoes.create(strategy),
    dispose() {
      clearInterval(publishing);
      sink?.releaseLock();
      sink = undefined;
      for (const reject of pending) reject(notConnectedError());
      echoes.end();
    },
    bytesWritten,
  };
}
