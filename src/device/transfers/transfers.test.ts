/*
 * Tests uploads and memory dumps over a faked connection, with a device that is new for each test.
 * Time is faked too: nothing that waits goes on until a test advances the clock, so the tests
 * start an operation without awaiting it, advance the clock, feed bytes through `link`, and only
 * then await the result. `connect` has to run first in each test, because it replaces `link`. Many
 * tests end with another command, which shows that the exchange left no unread bytes or held lock
 * behind, even after a failure.
 */
import { crc32 } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { FakeConnection } from '../../../tests/device/fake-connection';
import { isCancelled, isErrorOfKind, isNotConnected, isTimeout } from '../../core';
import type { Instrument } from '../instrument/instrument';
import { createDevice } from '../device';
import type { ConnectionDescriptor, Device } from '../types';
import { readBackTestData } from './communication-test';
import { uploadData } from './upload';

let link: FakeConnection;
let device: Device;

async function connect(type: 'NETWORK' | 'UART'): Promise<void> {
  link = new FakeConnection();
  // The given type overrides that of the fake's descriptor. `uploadData` chooses its write size by
  // it: 1024 bytes on UART, 32,768 bytes on a network.
  await device.setConnection({ ...link.descriptor, type } as ConnectionDescriptor);
  device.start();
}

beforeEach(() => {
  vi.useFakeTimers();
  device = createDevice();
});
afterEach(async () => {
  await device.disconnect();
  await vi.advanceTimersByTimeAsync(0);
  // A timer that is still pending after the disconnect fails the test. The count needs the fake
  // clock, so it comes before the return to real timers.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
/** Pause on a serial line before each command. */
const REST_MS = 20;

/** Expects that the next command gets its own answer. */
async function expectNextToWork(): Promise<void> {
  link.answer = (text) => (text === 'NEXT\r\n' ? 'mine OK\r\n' : undefined);
  const next = device.executeStringCommandWaitAck('NEXT\r\n');
  // Longer than the default limit of 5000 ms for late answers to earlier questions, so a command
  // that has to wait for one still finishes.
  await pass(6000);
  expect(await next).toEqual({ success: true, textResponse: 'mine OK\r\n' });
}

describe('an upload', () => {
  // One byte more than a chunk of the same letter: the second chunk starts with "ab", which tells
  // it apart from the first.
  const data = new TextEncoder().encode('a'.repeat(1025) + 'b'.repeat(1000));
  let progress: number[];

  // Resolves with the error instead of rejecting, since a rejection while the clock advances would
  // have no handler yet.
  function upload(signal?: AbortSignal): Promise<unknown> {
    progress = [];
    return uploadData(device, data, {
      patienceMsPerKiB: { network: 1000, serial: 1000 },
      onProgress: (sent) => progress.push(sent),
      signal,
    }).then(
      () => 'done',
      (error: unknown) => error,
    );
  }

  it('sends length, data and checksum, with the data in chunks with pauses on a serial line', async () => {
    await connect('UART');
    const uploading = upload();
    await pass();
    expect(link.written).toEqual(['UPLOAD\r\n']);
    link.receive('AC');
    link.receive('K\r\n');
    await pass(99);
    // The first two writes are the command and the length. At 99 ms the pause of 100 ms still
    // holds back the second chunk.
    expect(link.written.slice(2)).toEqual(['a'.repeat(1024)]);
    await pass(1);
    expect(link.written[3]).toBe(`a${'b'.repeat(1000)}`);
    await pass(100);
    expect(link.written).toHaveLength(5);
    expect(progress).toEqual([1024, 2025]);
    link.receive('OK\r\n');
    expect(await uploading).toBe('done');
  });

  it('that is aborted sends the checksum early, and keeps the connection until the instrument has answered', async () => {
    await connect('UART');
    const abort = new AbortController();
    link.answer = (text) => (text === 'UPLOAD\r\n' ? 'ACK\r\n' : undefined);
    const uploading = upload(abort.signal);
    await pass(50);
    abort.abort();
    // The abort came 50 ms into the pause after the first chunk. The pause runs to its end, then
    // the checksum goes out, and only then is the conversation cancelled.
    await pass(50);
    expect(isCancelled(await uploading)).toBe(true);
    expect(link.written).toHaveLength(4); // command, length, one chunk, checksum
    const next = device.executeStringCommand('NEXT\r\n');
    // The next command stays unwritten while the answer to the aborted upload is outstanding; the
    // FAIL below releases it.
    await pass(900);
    expect(link.written).toHaveLength(4);
    link.receive('FAIL\r\n');
    await pass(REST_MS);
    await next;
    await expectNextToWork();
  });

  const isUnexpected = (error: unknown) => isErrorOfKind(error, 'UnexpectedReplyError');
  it.each<[string, (text: string) => string | undefined, (error: unknown) => boolean]>([
    ['is refused', () => 'ERROR\r\n', isUnexpected],
    [
      'is answered with OK before all data was sent',
      (text) => (text === 'UPLOAD\r\n' ? 'ACK\r\nOK\r\n' : undefined),
      isUnexpected,
    ],
    [
      'fails in the end',
      (text) => (text === 'UPLOAD\r\n' ? 'ACK\r\n' : text.startsWith('ab') ? 'FAIL\r\n' : undefined),
      isUnexpected,
    ],
    ['gets no answer', () => undefined, isTimeout],
    [
      'loses its connection',
      (text) => (text === 'UPLOAD\r\n' ? 'ACK\r\n' : void link.drop()),
      isNotConnected,
    ],
  ])('that %s is a failure', async (_, answer, isExpected) => {
    await connect('UART');
    link.answer = answer;
    const uploading = upload();
    await pass(10_000);
    expect(isExpected(await uploading)).toBe(true);
    // The case that drops the link has no connection left to try.
    if (device.isConnected) await expectNextToWork();
  });
});

describe('a memory dump', () => {
  const uint32 = (value: number) => new Uint8Array(new Uint32Array([value]).buffer);
  const dumpOf = (data: Uint8Array, size = data.length) => [
    ...uint32(size),
    ...data,
    ...uint32(crc32(data)),
    ...Buffer.from('OK\r\n'),
  ];
  // A function, because `device` is assigned only before each test, after this line has run.
  const instrument = () => ({ device }) as Instrument;
  const data = Buffer.from('random OK\r\n data');

  it('can contain an OK, no matter how the reply is split', async () => {
    await connect('UART');
    const progress = vi.fn();
    const reading = readBackTestData(instrument(), progress);
    await pass();
    // Each byte arrives as its own chunk, which splits the size, the checksum and both OKs.
    for (const byte of dumpOf(data)) {
      link.receive(Uint8Array.of(byte));
      await pass(1);
    }
    expect(await reading).toEqual({ data: new Uint8Array(data), checksumsMatch: true });
    expect(progress).toHaveBeenLastCalledWith(data.length, data.length);
    await expectNextToWork();
  });

  it('that has lost bytes is returned after a timeout', async () => {
    await connect('UART');
    const reading = readBackTestData(instrument(), () => {});
    await pass();
    // Announces 19 bytes of data but sends 16, so the reply ends 3 bytes early. The result must
    // hold the 16 real bytes, without the checksum or the OK.
    link.receive(Uint8Array.from(dumpOf(data, data.length + 3)));
    await pass(2000);
    expect((await reading)?.data).toHaveLength(data.length);
    await expectNextToWork();
  });

  it.each([
    ['is incomplete', [...dumpOf(data).slice(0, -2)]],
    ['is an ERROR', [...Buffer.from('ERROR\r\n')]],
  ])('that %s returns undefined', async (_, reply) => {
    expectErrors('TimeoutError', 'The instrument sent no memory dump');
    await connect('UART');
    const reading = readBackTestData(instrument(), () => {});
    await pass();
    link.receive(Uint8Array.from(reply));
    await pass(2000);
    expect(await reading).toBeUndefined();
    await expectNextToWork();
  });

  it('is not requested if a measurement has started in the meantime', async () => {
    expectErrors('The instrument has started measuring');
    await connect('UART');
    link.answer = (text) => (text === 'START\r\n' ? 'OK\r\n' : undefined);
    device.activity.follow(null);
    const starting = device.executeStringCommandWaitAck('START\r\n');
    // Requested before START has been answered, when the device isn't measuring yet. The
    // measurement has to be noticed when the reading gets its turn, so START remains the only
    // write.
    const reading = readBackTestData(instrument(), () => {});
    await pass(REST_MS);
    await starting;
    expect(await reading).toBeUndefined();
    expect(link.written).toEqual(['START\r\n']);
  });
});
