import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../tests/expected-errors';
import { FakeConnection, textOf } from '../../tests/device/fake-connection';
import type { InstrumentCommand } from '../protocol';
import { createProtocol } from '../protocol';
import { talvaneInstrumentDescriptor } from '../protocol/talvane';
import type { ConnectionDescriptor, CopyReader, Device } from './types';
import { createDevice } from './device';

const protocol = createProtocol(talvaneInstrumentDescriptor);

let link: FakeConnection;
let device: Device;
beforeEach(async () => {
  vi.useFakeTimers();
  link = new FakeConnection();
  device = createDevice();
  await device.setConnection(link.descriptor);
  device.start();
});
afterEach(async () => {
  await device.disconnect();
  await vi.advanceTimersByTimeAsync(0);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

/** Advances the time until the work has ended, and returns its result or its error. */
async function outcome(work: Promise<unknown>): Promise<unknown> {
  const result = work.catch((error: unknown) => (error as Error).message);
  await vi.advanceTimersByTimeAsync(1_000_000);
  return result;
}

/** Expects that the lock is free and that no copy is left, as after every exchange. */
async function expectFreeLink(): Promise<void> {
  const writer = device.getMainWriter();
  writer.releaseLock(await writer.acquireLock());
  await vi.advanceTimersByTimeAsync(250);
  expect(device.connectionStats.value?.listeners.mainReader).toBe(0);
}

async function readText({ readStream }: CopyReader): Promise<string> {
  const { value } = await readStream.getReader().read();
  return textOf(value!);
}

describe('commands', () => {
  const noValue = protocol.start();
  const oneValue = protocol.getSpectrum();
  const values = { ...protocol.getImu(), multipleResponse: true };
  const twoLines: InstrumentCommand = { ...protocol.listConfiguration(), multipleResponse: undefined };

  it.each<[what: string, command: InstrumentCommand, reply: string, result: unknown]>([
    ['no value', noValue, 'OK\r\n', true],
    ['one value', oneValue, '"NARROW"\r\nOK\r\n', { bandwidth: 'NARROW' }],
    ['a list', values, 'OK\r\n', []],
    ['two values for one', twoLines, 'a\r\nb\r\nOK\r\n', 'LISTCFG: expected none or single return'],
    ['a refusal', noValue, 'ERROR\r\n', 'START: ERROR'],
    ['a question', noValue, 'CONFIRM\r\n', 'START: CONFIRM'],
    ['a breakdown', noValue, 'CRITICAL SYSTEM ERROR\r\n', 'START: CRITICAL SYSTEM ERROR'],
    ['silence', noValue, '', expect.stringContaining('START: TIMEOUT. It was set to 1000ms')],
  ])(
    'a reply with %s gives the right result and frees the connection',
    async (_what, command, reply, result) => {
      expectErrors(...(result === true || Array.isArray(result) ? [] : [`${command.commandName} failed`]));
      link.answer = () => reply;
      expect(await outcome(device.executeCommand(command, { timeout: 1000 }))).toEqual(result);
      expect(link.written).toEqual([`${command.commandString}\r\n`]);
      expect(device.state.reconnectRequired.value).toBe(reply.startsWith('CRITICAL'));
      await expectFreeLink();
    },
  );

  it('a command times out if its reply is lost, even while other data arrives', async () => {
    expectErrors('START failed TimeoutError');
    const data = setInterval(() => link.receive('noise'), 500);
    const result = await outcome(device.executeCommand(noValue, { timeout: 1000 }));
    clearInterval(data);
    expect(result).toBe('START: Timed out in 5000 ms.');
    await expectFreeLink();
  });

  it('running and waiting commands fail if the connection closes before their replies are complete', async () => {
    expectErrors('failed NotConnectedError');
    const running = device.executeCommand(oneValue);
    const waiting = device.executeCommand(noValue);
    await vi.advanceTimersByTimeAsync(0);
    link.receive('"NARROW"\r\n');
    link.drop();
    const outcomes = await outcome(Promise.all([outcome(running), outcome(waiting)]));
    expect(outcomes).toEqual(['Not connected to instrument', 'Not connected to instrument']);
    expect(link.written).toHaveLength(1);
  });

  it('a reply that is complete when the connection closes still counts', async () => {
    link.answer = () => {
      queueMicrotask(() => link.drop());
      return '"NARROW"\r\nOK\r\n';
    };
    expect(await outcome(device.executeCommand(oneValue))).toEqual({ bandwidth: 'NARROW' });
  });

  it.each([
    ['NETWORK', undefined, 0],
    ['NETWORK', 100, 0],
    ['UART', undefined, 20],
    ['UART', 100, 100],
  ])(
    'on %s with waitBefore %s, a command is sent %i ms after the previous reply',
    async (type, waitBefore, rest) => {
      link = new FakeConnection();
      await device.setConnection({ ...link.descriptor, type } as ConnectionDescriptor);
      device.start();
      const sent = [
        device.executeStringCommandWaitAck('FIRST\r\n'),
        device.executeCommand(noValue, { waitBefore }),
      ];
      await vi.advanceTimersByTimeAsync(1000);
      link.answer = () => 'OK\r\n';
      link.receive('OK\r\n');
      if (rest > 0) {
        await vi.advanceTimersByTimeAsync(rest - 1);
        expect(link.written).toHaveLength(1);
        link.receive('ERROR\r\n'); // a second answer to the first command, which was damaged
      }
      await vi.advanceTimersByTimeAsync(1);
      expect(link.written).toEqual(['FIRST\r\n', 'START\r\n']);
      expect(await outcome(Promise.all(sent))).toEqual([expect.anything(), true]);
    },
  );

  it('a command can use a lock that its caller already has', async () => {
    link.answer = () => 'OK\r\n';
    const writer = device.getMainWriter();
    const existingLockId = await writer.acquireLock();
    await device.executeCommand(noValue, { existingLockId });
    await device.executeStringCommandWaitAck('SAVE\r\n', { existingLockId });
    writer.releaseLock(existingLockId);
    await expectFreeLink();
  });
});

describe('text commands', () => {
  it.each<[what: string, pieces: string[], result: unknown]>([
    ['an OK in pieces', ['noise O', 'K', '\r', '\n'], { success: true, textResponse: 'noise OK\r\n' }],
    ['a framed OK', ['$PKRV,OK*1A\r\n'], { success: true, textResponse: '$PKRV,OK*1A\r\n' }],
    [
      'the letters OK within other data',
      ['binary OK data'],
      expect.stringContaining('SAVE: Timed out in 4000 ms.'),
    ],
    [
      'a framed answer to GETERROR, in pieces',
      ['$PKRV,GETERROR,NUM=0*00\r\n', '$PKRV,OK*37\r\n'],
      { success: true, textResponse: '$PKRV,GETERROR,NUM=0*00\r\n$PKRV,OK*37\r\n' },
    ],
    ['a CONFIRM', ['CONFIRM\r\n'], { success: false, textResponse: 'CONFIRM\r\n' }],
    ['an error after an OK', ['OK\r\nERROR\r\n'], { success: false, textResponse: 'OK\r\nERROR\r\n' }],
  ])('wait for an acknowledgement: %s', async (_what, pieces, result) => {
    const acknowledged = device.executeStringCommandWaitAck('SAVE\r\n');
    await vi.advanceTimersByTimeAsync(0);
    for (const piece of pieces) link.receive(piece);
    expect(await outcome(acknowledged)).toEqual(result);
    await expectFreeLink();
  });

  it('return the whole reply, even if it is long and contains OK and ERROR', async () => {
    const lines = Array.from({ length: 500 }, (_, index) => `SETX,NAME="ERROR OK ${index} OK"\r\n`).join('');
    link.answer = () => `${lines}OK\r\n`;
    const reply = device.executeStringCommandWaitAck('LISTCFG\r\n', { wholeReply: true });
    expect(await outcome(reply)).toEqual({ success: true, textResponse: `${lines}OK\r\n` });
  });

  it('are sent one after the other, so each gets its own reply', async () => {
    const first = device.executeStringCommandWaitAck('FIRST\r\n');
    const second = device.executeStringCommandWaitAck('SECOND\r\n');
    await vi.advanceTimersByTimeAsync(0);
    link.receive('OK\r\n');
    await first;
    await vi.advanceTimersByTimeAsync(0);
    expect(link.written).toEqual(['FIRST\r\n', 'SECOND\r\n']);
    link.receive('ERROR\r\n');
    expect(await second).toMatchObject({ success: false });
  });

  it('are echoed with their secrets masked', async () => {
    const shown = [device.getEchoWriter(), device.getEchoWriter()];
    await device.executeStringCommand('pavrum\r\n', { secret: true });
    expect(await readText(shown[0])).toBe('********\r\n');
    await shown[1].readStream.cancel();
    const echo = device.getEchoWriter();
    await device.executeStringCommand('SETETH,PASSWORD="hunter2"\r\n');
    expect(await readText(echo)).toBe('SETETH,PASSWORD="********"\r\n');
    expect(link.written).toEqual(['pavrum\r\n', 'SETETH,PASSWORD="hunter2"\r\n']);
  });

  it('run a script line by line and stop at the first refused line', async () => {
    link.answer = (text) => (text.startsWith('BAD') ? 'ERROR\r\n' : 'OK\r\n');
    const script = 'ONE // first\r\n/* not\nthis */\n\nBAD\nTHREE';
    expect(await outcome(device.runScript(script))).toBe('Command failed: BAD');
    expect(link.written).toEqual(['ONE\r\n', 'BAD\r\n']);
  });

  it('are framed with a checksum, in capitals except for quoted texts', () => {
    expect(device.formatNMEAString('getall')).toBe('$PKRV,GETALL*24');
    expect(device.formatNMEAString('applytag,name="Ab"')).toMatch(/^\$PKRV,APPLYTAG,NAME="Ab"\*/);
  });
});

describe('the connection', () => {
  it('is cleaned up if the other side closes it, and its late events do not affect the next connection', async () => {
    device.activity.follow('standard');
    link.drop();
    await vi.advanceTimersByTimeAsync(0);
    expect(device.isConnected).toBe(false);
    expect(device.connectionType).toBe(null);
    expect(device.isStreaming).toBe(false);
    expect(device.connectionStats.value).toBe(null);
    expect(() => device.getMainWriter()).toThrow('Not connected to instrument');

    const next = new FakeConnection();
    await device.setConnection(next.descriptor);
    await link.disconnect();
    await vi.advanceTimersByTimeAsync(0);
    expect(device.isConnected).toBe(true);
  });

  it('is replaced by the next one, even if closing it fails', async () => {
    expectErrors('Closing the link failed');
    link.disconnectFailure = new Error('stuck');
    const next = new FakeConnection();
    await Promise.all([device.disconnect(), device.disconnect(), device.setConnection(next.descriptor)]);
    expect(link.isClosed).toBe(true);
    expect(device.isConnected).toBe(true);
    device.start();
    next.answer = () => 'OK\r\n';
    await device.executeStringCommandWaitAck('SAVE\r\n');
    expect(next.written).toEqual(['SAVE\r\n']);
  });

  it('does not block the application if closing it never finishes', async () => {
    expectErrors('Closing the link failed');
    const descriptor = { ...link.descriptor, disconnectAll: () => new Promise<void>(() => {}) };
    await device.setConnection(descriptor);
    expect(await outcome(device.disconnect())).toBe(true);
  });
});
