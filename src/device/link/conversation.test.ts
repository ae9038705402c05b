import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { bytesOf, FakeConnection, textOf } from '../../../tests/device/fake-connection';
import { buildText } from '../../../tests/instrument';
import { joinBytes } from '../../../tests/instrument/bytes';
import * as core from '../../core';
import { createProtocol } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import type { Conversation, ConversationOptions, Device } from '../types';
import { createDevice } from '../device';

let link: FakeConnection;
let device: Device;

async function connect(): Promise<void> {
  link = new FakeConnection();
  await device.setConnection(link.descriptor);
  device.start();
}

beforeEach(async () => {
  vi.useFakeTimers();
  device = createDevice();
  await connect();
});
afterEach(async () => {
  await device.disconnect();
  await vi.advanceTimersByTimeAsync(0);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** Runs a conversation, and returns the error with which it failed. */
function fail(talk: (conversation: Conversation) => Promise<unknown>, options?: ConversationOptions) {
  return device.converse(talk, options).then(
    () => undefined,
    (error: unknown) => error,
  );
}

/** Expects that the next command waits until the link is clean, and gets its own answer. */
async function expectNextToWork(): Promise<void> {
  const next = device.executeStringCommandWaitAck('NEXT\r\n');
  await pass();
  expect(link.written.at(-1)).toBe('NEXT\r\n');
  link.receive('mine OK\r\n');
  expect(await next).toEqual({ success: true, textResponse: 'mine OK\r\n' });
  await pass(250);
  expect(device.connectionStats.value?.listeners.mainReader).toBe(0);
}

const ask = async (conversation: Conversation) => {
  await conversation.send('ASK\r\n');
  return conversation.readLine();
};

describe('after a failed conversation, the connection is free and the next command gets its own reply', () => {
  it('if the reply came too late', async () => {
    const failure = fail(ask, { silenceMs: 1000 });
    await pass(1000);
    expect(core.isTimeout(await failure)).toBe(true);
    const next = device.executeStringCommandWaitAck('NEXT\r\n');
    await pass(3000);
    expect(link.written).toEqual(['ASK\r\n']);
    link.receive('late\r\nO');
    link.receive('K\r\n');
    await pass();
    link.receive('ERROR\r\n');
    expect(await next).toEqual({ success: false, textResponse: 'ERROR\r\n' });
    await expectNextToWork();
  });

  it('if it was aborted and no reply arrives', async () => {
    const abort = new AbortController();
    const failure = fail(ask, { signal: abort.signal });
    await pass();
    abort.abort();
    expect(core.isCancelled(await failure)).toBe(true);
    await pass(5000);
    await expectNextToWork();
  });

  it('if the connection was lost', async () => {
    const failure = fail(ask);
    const waiting = fail(ask);
    await pass();
    link.receive('half a li');
    link.drop();
    expect([await failure, await waiting].map(core.isNotConnected)).toEqual([true, true]);
    await connect();
    await expectNextToWork();
  });

  it('immediately, if the caller rejects a complete reply', async () => {
    link.answer = () => 'ERROR\r\n';
    const failure = await fail(async (conversation) => {
      throw new Error(await ask(conversation));
    });
    expect(failure).toEqual(new Error('ERROR'));
    link.answer = () => undefined;
    await expectNextToWork();
  });

  it('immediately, if the instrument refuses a command and then sends data', async () => {
    expectErrors('START failed RefusedError');
    link.answer = () => `ERROR\r\n${'data'.repeat(100)}`;
    const start = createProtocol(talvaneInstrumentDescriptor).start();
    await expect(device.executeCommand(start)).rejects.toThrow('ERROR');
    link.answer = () => undefined;
    await expectNextToWork();
  });

  it('even if other data arrives without a pause', async () => {
    const data = setInterval(() => link.receive('data'), 100);
    const failure = fail(async (conversation) => {
      await conversation.send('ASK\r\n');
      await conversation.readBytes(4);
      throw new Error('No answer of mine');
    });
    await pass(6000);
    clearInterval(data);
    await failure;
    await expectNextToWork();
  });

  it("if it used its caller's lock: the caller continues only when the connection is clean", async () => {
    const writer = device.getMainWriter();
    const existingLockId = await writer.acquireLock();
    const failure = fail(ask, { silenceMs: 1000, existingLockId });
    await pass(2000);
    link.receive('late\r\nOK\r\n');
    expect(core.isTimeout(await failure)).toBe(true);
    const next = device.executeStringCommandWaitAck('NEXT\r\n', { existingLockId });
    await pass();
    link.receive('OK\r\n');
    expect(await next).toEqual({ success: true, textResponse: 'OK\r\n' });
    writer.releaseLock(existingLockId);
    await expectNextToWork();
  });

  it('if it was aborted while it was waiting for the lock', async () => {
    const writer = device.getMainWriter();
    const lockId = await writer.acquireLock();
    const abort = new AbortController();
    const failure = fail(ask, { signal: abort.signal });
    abort.abort();
    expect(core.isCancelled(await failure)).toBe(true);
    writer.releaseLock(lockId);
    await expectNextToWork();
    expect(link.written).toEqual(['NEXT\r\n']);
  });
});

describe('a conversation', () => {
  it('reads lines, a number of bytes, or whatever has arrived, no matter how the data is split', async () => {
    const answer = 'ACK\r\n\r\n12345\r67890rest';
    for (const length of [1, 3, 100]) {
      link.answer = () => {
        for (let at = 0; at < answer.length; at += length) link.receive(answer.slice(at, at + length));
        return undefined;
      };
      const read = await device.converse(async ({ send, readLine, readBytes, readSome }) => {
        await send('ASK\r\n');
        const lines = [await readLine(), await readLine()];
        const bytes = [await readBytes(3), await readBytes(0), await readBytes(8)].map(textOf);
        let rest = '';
        while (rest.length < 4) rest += textOf(await readSome(4 - rest.length));
        return [...lines, ...bytes, rest];
      });
      expect(read).toEqual(['ACK', '', '123', '', '45\r67890', 'rest']);
    }
  });

  it('keeps the data received before a timeout for the next read', async () => {
    const talk = device.converse(
      async ({ send, readBytes, readSome }) => {
        await send('LOG\r\n');
        await readBytes(100).catch(() => {});
        return textOf(await readSome());
      },
      { silenceMs: 1000 },
    );
    await pass();
    link.receive('half ');
    await pass(500);
    link.receive('a log OK\r\n');
    await pass(1000);
    expect(await talk).toBe('half a log OK\r\n');
    await expectNextToWork();
  });

  it.each([
    ['lines', 'in any time', (conversation: Conversation) => conversation.readLine(), 'done'],
    [
      'data',
      'only if it arrives faster than noise',
      (conversation: Conversation) => conversation.readSome(),
      'timeout',
    ],
  ])('reads %s %s', async (_what, _when, read, end) => {
    const slow = setInterval(() => link.receive('50%\r\n'), 900);
    const reading = fail(
      async (conversation) => {
        await conversation.send('DVLUPDATE\r\n');
        for (let count = 0; count < 5; count++) await read(conversation);
      },
      { silenceMs: 1000 },
    );
    await pass(5000);
    clearInterval(slow);
    const failure = await reading;
    expect(failure === undefined ? 'done' : core.isTimeout(failure) && 'timeout').toBe(end);
    await pass(5000);
  });

  it('finds a reply between the records of a measurement, but ignores text inside a record', async () => {
    const letters = buildText('ERROR\r\nOK\r\n');
    const [before, after] = [letters.slice(0, 20), letters.slice(20)];
    const answered = device.executeStringCommandWaitAck('ID\r\n', { timeout: 1000 });
    await pass();
    for (const piece of [letters, before, after]) link.receive(piece);
    await pass(900);
    link.receive(joinBytes([before, after, bytesOf('"x"\r\nOK\r\n'), before]));
    await pass();
    expect(await answered).toEqual({ success: true, textResponse: '"x"\r\nOK\r\n' });
  });

  it("can't send anything after it has ended", async () => {
    let send!: Conversation['send'];
    await device.converse(async (conversation) => void ({ send } = conversation));
    await expect(send('LATE\r\n')).rejects.toThrow('The conversation is over');
    expect(link.written).toEqual([]);
  });

  it('accepts a reply that arrives before the write is confirmed, and reports no failure', async () => {
    const told = vi.spyOn(core, 'genericError');
    link = new FakeConnection();
    Object.defineProperty(link, 'writable', {
      value: new WritableStream({ write: () => new Promise(() => link.receive('OK\r\n')) }),
    });
    await device.setConnection(link.descriptor);
    device.start();
    expect(await device.executeStringCommandWaitAck('SAVE\r\n')).toMatchObject({ success: true });
    await pass(5000);
    expect(told).not.toHaveBeenCalled();
  });

  it('slows the sender down if it reads slowly, and loses nothing', async () => {
    const length = 1024 * 1024;
    const chunks = 24;
    let sent = 0;
    const source = new ReadableStream<Uint8Array>(
      {
        pull(controller) {
          controller.enqueue(new Uint8Array(length).fill(sent));
          if (++sent === chunks) return new Promise(() => {});
          return undefined;
        },
      },
      { highWaterMark: 0 },
    );
    const slow = new FakeConnection();
    Object.defineProperty(slow, 'readable', { value: source });
    await device.setConnection(slow.descriptor);
    await device.converse(async ({ readBytes }) => {
      device.start();
      await pass(1000);
      expect(sent).toBeLessThan(20);
      for (let index = 0; index < chunks; index++) {
        const bytes = await readBytes(length);
        expect([bytes[0], bytes.at(-1)]).toEqual([index, index]);
      }
    });
  });
});
