import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeConnection } from '../../../tests/device/fake-connection';
import { createDevice } from '../link/device';
import type { Device } from '../types';
import { rebootBy } from './reboot';

let line: FakeConnection;
let device: Device;

beforeEach(async () => {
  vi.useFakeTimers();
  line = new FakeConnection();
  device = createDevice();
  await device.setConnection({
    type: 'UART',
    connectOptions: { baudRate: 115200, portName: '', portId: '', portType: 422 },
    commandConnection: line,
    disconnectAll: () => line.disconnect(),
  });
  device.start();
});

afterEach(async () => {
  await device.disconnect();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const DAMAGED = '\r\nKORVEL AS\r\nKosvel Talvane1000\r\n';

/** `questions`: the number of times that the instrument is asked for its identity. `unanswered`: those it ignores. */
test.each([
  { name: 'a banner in pieces', chunks: ['Boot 1.2\r\nKorvel Mera', 'vo XRT1000\r\n'], end: 'back' },
  { name: 'the other model', chunks: ['Korvel Talvane1000'], end: 'back' },
  {
    name: 'a late banner',
    chunks: ['.'.repeat(1100), 'Korvel Talvane1000'],
    end: 'No banner in the boot text',
  },
  { name: 'silence', chunks: ['Boot 1.2\r\n'], end: 'REBOOT: Timed out in 90000 ms.' },
  { name: 'a damaged banner', chunks: [DAMAGED], questions: 1, end: 'back' },
  {
    name: 'a damaged banner and a lost question',
    chunks: [DAMAGED],
    questions: 2,
    unanswered: 1,
    end: 'back',
  },
  {
    name: 'a damaged banner and silence',
    chunks: [DAMAGED],
    questions: 2,
    unanswered: Infinity,
    end: 'REBOOT: Timed out in 90000 ms.',
  },
])('$name: $end, and no command is sent before', async ({ chunks, end, questions = 0, unanswered = 0 }) => {
  let ignored = 0;
  line.answer = (text) =>
    text === 'ID\r\n' && ignored++ >= unanswered ? '"Talvane1000",300000\r\nOK\r\n' : undefined;
  const id = { instrumentName: 'Talvane1000', serialNumber: 300000 };
  const rebooting = rebootBy(({ send }) => send('REBOOT\r\n'), { device, id }).then(
    () => 'back',
    (error: Error) => error.message,
  );
  const next = device.executeStringCommand('NEXT\r\n');
  await vi.advanceTimersByTimeAsync(0);
  for (const chunk of chunks) line.receive(chunk);
  await vi.advanceTimersByTimeAsync(900); // right after the boot message, the instrument accepts no command
  expect(line.written).toEqual(['REBOOT\r\n']);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(await rebooting).toBe(end);
  await next;
  const asked = Array<string>(questions).fill('ID\r\n');
  expect(line.written).toEqual(['REBOOT\r\n', ...asked, 'NEXT\r\n']);
});
