import { describe, expect, it } from 'vitest';
import { createLockedWriter } from './locked-writer';

function createSink() {
  const written: number[] = [];
  return {
    written,
    stream: new WritableStream<Uint8Array>({ write: (bytes) => void written.push(...bytes) }),
  };
}

describe('locked writer', () => {
  it('lets only the owner of the lock write, and grants the lock in order', async () => {
    const { stream, written } = createSink();
    const writer = createLockedWriter(() => stream);
    await writer.write(Uint8Array.of(1));
    expect(await writer.acquireLock()).toBe(1);
    const next = writer.acquireLock();
    await expect(writer.write(Uint8Array.of(2))).rejects.toThrow('The writer is locked by 1');
    await writer.write(Uint8Array.of(3), 1);
    expect(() => writer.releaseLock(4)).toThrow('The writer is locked by 1');
    writer.releaseLock(1);
    expect(await next).toBe(2);
    writer.releaseLock(2);
    expect(() => writer.releaseLock(2)).toThrow('The writer is not locked');
    expect(written).toEqual([1, 3]);
    writer.dispose();
  });

  it('echoes the written bytes, or their replacement', async () => {
    const writer = createLockedWriter(() => createSink().stream);
    const echo = writer.getEchoWriter().readStream.getReader();
    await writer.write(Uint8Array.of(1));
    await writer.write(Uint8Array.of(2), undefined, Uint8Array.of(42));
    expect([...(await echo.read()).value!, ...(await echo.read()).value!]).toEqual([1, 42]);
    writer.dispose();
    expect((await echo.read()).done).toBe(true);
  });

  it('echoes a text before its write is confirmed, since the answer can arrive earlier', async () => {
    const writer = createLockedWriter(() => new WritableStream({ write: () => new Promise(() => {}) }));
    const echo = writer.getEchoWriter().readStream.getReader();
    const unconfirmed = expect(writer.write(Uint8Array.of(1))).rejects.toThrow('Not connected');
    expect((await echo.read()).value).toEqual(Uint8Array.of(1));
    writer.dispose();
    await unconfirmed;
  });

  it('rejects all waiting writes and locks when the connection closes', async () => {
    const writer = createLockedWriter(() => new WritableStream({ write: () => new Promise(() => {}) }));
    const lockId = await writer.acquireLock();
    const stuck = writer.write(Uint8Array.of(1), lockId);
    const waiting = writer.acquireLock();
    writer.dispose();
    await expect(stuck).rejects.toThrow('Not connected to instrument');
    writer.releaseLock(lockId);
    await expect(waiting).rejects.toThrow('Not connected to instrument');
    await expect(writer.write(Uint8Array.of(1))).rejects.toThrow(
      'Writer not defined, or streams not started',
    );
  });
});
