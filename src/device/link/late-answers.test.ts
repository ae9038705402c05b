import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeConnection } from '../../../tests/device/fake-connection';
import { expectErrors } from '../../../tests/expected-errors';
import { buildText } from '../../../tests/instrument';
import { isCancelled, isTimeout } from '../../core';
import { createProtocol } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import type { Device } from '../types';
import { createDevice } from '../device';

let link: FakeConnection;
let device: Device;

beforeEach(async () => {
  vi.useFakeTimers();
  device = createDevice();
  link = new FakeConnection();
});
afterEach(async () => {
  await device.disconnect();
  vi.useRealTimers();
});

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

async function connect(isSerial = false): Promise<void> {
  const connectOptions = { baudRate: 115200, portName: '', portId: '', portType: 422 } as const;
  const serial = {
    type: 'UART',
    connectOptions,
    commandConnection: link,
    disconnectAll: async () => {},
  } as const;
  await device.setConnection(isSerial ? serial : link.descriptor);
  device.start();
  device.setSerialNumber(300_000, false);
}

/** Sends a question that is given up before its answer. */
async function giveUp(line: string, isText: boolean): Promise<void> {
  const abort = new AbortController();
  const question = device.converse(
    async ({ send, readSome }) => {
      await send(line);
      await readSome();
    },
    { isText, signal: abort.signal },
  );
  const failure = question.catch((error: unknown) => error);
  await pass();
  abort.abort();
  expect(isCancelled(await failure)).toBe(true);
  link.written.length = 0;
}

const next = () => device.executeStringCommandWaitAck('NEXT\r\n', { timeout: 10_000 });

const IDENTITY = '"Talvane1000",300000\r\nOK\r\n';
const OTHER = '"Talvane1000",300001\r\nOK\r\n';
const LAST_ERROR = '7,"No ID while measuring",""\r\nOK\r\n';
const LATE = '35.0,10.5\r\nOK\r\n';
const record = Buffer.from(buildText('a measurement')).toString('latin1');

interface Case {
  name: string;
  isSerial?: boolean;
  /** The late answer is a download, not a text. */
  isData?: boolean;
  /** Each line that is sent, with the chunks that arrive after it. */
  lines: (readonly [sent: string, ...received: string[]])[];
}

test.each<Case>([
  { name: 'the late answer comes first', lines: [['ID', LATE, IDENTITY]] },
  { name: 'all arrives at once', lines: [['ID', LATE + IDENTITY]] },
  { name: 'the late answer is lost', lines: [['ID', IDENTITY]] },
  {
    name: 'the late answer is a refusal',
    lines: [
      ['ID', 'ERROR\r\n'],
      ['GETERROR', IDENTITY, LAST_ERROR],
    ],
  },
  {
    name: 'the instrument is measuring and refuses ID',
    lines: [
      ['ID', record, `ERROR\r\n${record}`],
      ['GETERROR', record, LAST_ERROR + record],
    ],
  },
  {
    name: 'the rest of a recording contains the answer to ID',
    isData: true,
    lines: [
      ['ID', `data${IDENTITY}data`, IDENTITY, 'data\r\nOK\r\n', IDENTITY],
      ['GETERROR', 'data\r\nOK\r\n', IDENTITY, LAST_ERROR],
    ],
  },
  {
    name: 'a digit of the answer is wrong on a serial line',
    isSerial: true,
    lines: [
      ['ID', OTHER],
      ['ID', IDENTITY],
      ['GETERROR', LAST_ERROR],
    ],
  },
  {
    name: 'a question is lost on a serial line',
    isSerial: true,
    lines: [['ID'], ['ID', IDENTITY], ['GETERROR', LAST_ERROR]],
  },
])('a command waits for the end of late answers: $name', async ({ isSerial, isData = false, lines }) => {
  await connect(isSerial);
  await giveUp('EARLIER\r\n', !isData);
  const left = [...lines, ['NEXT', 'mine\r\nOK\r\n']];
  link.answer = () => {
    const [, ...chunks] = left.shift() ?? [];
    chunks.forEach((chunk, index) =>
      setTimeout(() => link.receive(Buffer.from(chunk, 'latin1')), 100 * index),
    );
    return undefined;
  };
  const answer = next();
  await pass(10_000);
  expect(link.written).toEqual([...lines.map(([line]) => `${line}\r\n`), 'NEXT\r\n']);
  expect(await answer).toEqual({ success: true, textResponse: 'mine\r\nOK\r\n' });
});

test('without an answer to ID, the next command is not sent; after several questions, one answer proves nothing', async () => {
  await connect();
  await giveUp('EARLIER\r\n', true);
  const failure = next().catch((error: unknown) => error);
  await pass(5000);
  expect(isTimeout(await failure)).toBe(true);
  expect(link.written).toEqual(['ID\r\n']);

  const answer = next();
  await pass();
  link.receive(LATE + IDENTITY);
  await pass();
  expect(link.written).toEqual(['ID\r\n', 'ID\r\n', 'GETERROR\r\n']);
  link.receive(IDENTITY + LAST_ERROR);
  await pass();
  link.receive('mine\r\nOK\r\n');
  expect(await answer).toEqual({ success: true, textResponse: 'mine\r\nOK\r\n' });
});

test('an instrument that reports a breakdown instead needs a new connection', async () => {
  expectErrors('START failed');
  await connect();
  await giveUp('EARLIER\r\n', true);
  link.answer = () => 'CRITICAL SYSTEM ERROR\r\n';
  const start = createProtocol(talvaneInstrumentDescriptor).start();
  await expect(device.executeCommand(start)).rejects.toThrow('START: CRITICAL SYSTEM ERROR');
  expect(device.state.reconnectRequired.value).toBe(true);
});

test('a line that damages every second answer does not extend the wait without end', async () => {
  await connect(true);
  await giveUp('EARLIER\r\n', true);
  let answers = 0;
  link.answer = (line) => (answers++ % 2 === 0 ? 'x\r\n' : line === 'ID\r\n' ? IDENTITY : LAST_ERROR);
  const failure = next().catch((error: unknown) => error);
  const stop = device.executeStringCommandWaitAck('STOP\r\n');
  await pass(10_100);
  expect(link.written.at(-1)).toBe('STOP\r\n');
  expect(isTimeout(await failure)).toBe(true);
  link.receive('OK\r\n');
  await stop;
});

test.each([
  ['noise', () => '\xff\x4a\x80'],
  ['the answers of a different instrument', () => OTHER],
])('%s on a serial line does not count as the rest of a recording', async (_what, arriving) => {
  await connect(true);
  await giveUp('DOWNLOAD\r\n', false);
  const noise = setInterval(() => link.receive(arriving()), 1000);
  const failure = next().catch((error: unknown) => error);
  await pass(6000);
  clearInterval(noise);
  expect(isTimeout(await failure)).toBe(true);
});

test('a cancel ends the wait for late answers, and STOP and sentences never wait', async () => {
  await connect();
  await giveUp('DOWNLOAD\r\n', false);
  const abort = new AbortController();
  const failure = device.converse(next, { signal: abort.signal }).catch((error: unknown) => error);
  await pass(100);
  abort.abort();
  expect(isCancelled(await failure)).toBe(true);
  link.answer = (line) => (line === 'STOP\r\n' ? 'OK\r\n' : undefined);
  await device.executeStringCommandWaitAck('STOP\r\n');
  await device.converse(({ send }) => send('$GPGGA,*66\r\n'), { isUrgent: true });
  expect(link.written).toEqual(['ID\r\n', 'STOP\r\n', '$GPGGA,*66\r\n']);
});

test('a line that could count as data is not sent after an unfinished upload', async () => {
  await connect();
  await giveUp('UPLOAD\r\n', false);
  const answer = next();
  await pass(4000);
  expect(link.written).toEqual([]);
  link.receive('FAIL\r\n');
  await pass();
  expect(link.written).toEqual(['NEXT\r\n']);
  link.receive('OK\r\n');
  await answer;
});
